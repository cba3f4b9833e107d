import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ApiEndpoint } from '../environment';
import { appService } from './appService';
import { fakeCloud } from './testing/fakeCloud';

vi.mock('#/platform/http', () => import('./testing/fakeCloud'));
vi.mock('#/platform/storage', () => import('../testing/fakeStorage'));

beforeEach(() => fakeCloud.reset());

const LAMP = '@tovra.lighting.cw-ww.e27';
const MANUFACTURER = 'tovra';
const HARDWARE = '2';

describe('the address of a request', () => {
  it.each([
    [
      'for a product’s configuration keeps "@" and "/" in its id, as the cloud expects',
      {
        send: () => appService.getDeviceConfig('@tovra/e27?x=1'),
        path: '/config/product/@tovra/e27%3Fx%3D1',
      },
    ],
    [
      'for the latest firmware contains its ids and version, fully encoded',
      {
        send: () => appService.getLatestFirmware(LAMP, 'a/b', HARDWARE, 'v1.0 #1'),
        path: '/firmware/%40tovra.lighting.cw-ww.e27/a%2Fb/2?deviceFirmwareVersion=v1.0%20%231',
      },
    ],
    [
      'for a firmware image contains its id, encoded',
      { send: () => appService.getFirmwareDetails('7#?'), path: '/firmware/download/7%23%3F' },
    ],
  ])('%s', async (_, { send, path }) => {
    await send();
    expect(fakeCloud.requests).toMatchObject([{ url: ApiEndpoint.production + path }]);
  });

  it.each([
    ['a configuration', () => appService.getDeviceConfig('../../auth/profile')],
    ['the latest firmware', () => appService.getLatestFirmware('..', '..', 'healthz')], // would lead to "/healthz"
    ['a list of firmware', () => appService.getFirmwareList(LAMP, '..')],
  ])('can’t be redirected by a device’s ids, when it is for %s', async (_, send) => {
    await expect(send()).rejects.toThrow('not allowed');
    expect(fakeCloud.requests).toEqual([]);
  });
});

describe('the latest firmware', () => {
  it.each([null, { firmwareVersion: null, firmwareImageId: null }])(
    'is empty if the cloud has none and responds with %j',
    async (body) => {
      fakeCloud.respond.mockResolvedValue({ body });
      expect(await appService.getLatestFirmware(LAMP, MANUFACTURER, HARDWARE)).toEqual({});
    },
  );
});

describe('if the cloud responds with "not modified"', () => {
  beforeEach(() => void fakeCloud.respond.mockResolvedValue({ status: 304 }));

  it('there is no new configuration', async () => {
    expect(await appService.getDeviceConfig(LAMP)).toBeUndefined();
  });

  it('there are no new texts', async () => {
    expect(await appService.getTranslations('tovra', 'index.json')).toBeUndefined();
  });
});

it('a failed request for a configuration is reported, and not taken for "not modified"', async () => {
  fakeCloud.respond.mockResolvedValue({ status: 500 });
  await expect(appService.getDeviceConfig(LAMP)).rejects.toMatchObject({ answer: { status: 500 } });
});

describe('if the app’s configuration is missing at its first address', () => {
  let config: unknown;
  beforeEach(async () => {
    fakeCloud.respond
      .mockResolvedValueOnce({ status: 404 })
      .mockResolvedValueOnce({ body: { version: '2' } });
    config = await appService.getAppConfig('http://host/de', 'http://host/en');
  });

  it('it is read from the second one', () => {
    expect(fakeCloud.requests).toMatchObject([{ url: 'http://host/de' }, { url: 'http://host/en' }]);
    expect(config).toEqual({ version: '2' });
  });

  it('both requests have the same id, by which the cloud’s log can match them', () => {
    const [first, second] = fakeCloud.requests;
    expect(first!.headers).toHaveProperty('X-Request-Id');
    expect(second!.headers).toEqual(first!.headers);
  });
});

describe('if the cloud accepts a request but never responds', () => {
  beforeEach(() => {
    vi.useFakeTimers();
    fakeCloud.respond.mockImplementation(rejectAfterTimeout);
  });
  afterEach(() => void vi.useRealTimers());

  it.each([
    [
      'the download of a theme’s picture',
      () => appService.downloadBackgroundImage('http://host/skin.png', '4'),
    ],
    ['the request for a product’s configuration', () => appService.getDeviceConfig(LAMP)],
    ['the check whether the cloud is available', () => appService.checkInternetConnection()],
  ])('%s ends within a minute', async (_, send) => {
    const onEnd = vi.fn();
    void send().then(onEnd, onEnd);
    await vi.advanceTimersByTimeAsync(60_000);
    expect(onEnd).toHaveBeenCalledOnce();
  });
});

describe('the cloud', () => {
  it('is available if it responds', async () => {
    expect(await appService.checkInternetConnection()).toBe(true);
  });

  it('is not available if it responds with an error', async () => {
    fakeCloud.respond.mockResolvedValue({ status: 503 });
    expect(await appService.checkInternetConnection()).toBe(false);
  });

  it('is not available if it can’t be reached', async () => {
    fakeCloud.respond.mockRejectedValue(new Error('Network Error'));
    expect(await appService.checkInternetConnection()).toBe(false);
  });
});

/** Rejects when the request's own timeout has expired. A request without a timeout waits forever. */
function rejectAfterTimeout({ timeout }: { timeout?: number }) {
  return new Promise<never>((_, reject) => {
    if (timeout) setTimeout(reject, timeout, new Error('timeout'));
  });
}

import { beforeEach, describe, expect, it, vi } from 'vitest';
import { ApiEndpoint } from '../environment';
import { appService } from './appService';
import { fakeCloud } from './testing/fakeCloud';

vi.mock('#/platform/http', () => import('./testing/fakeCloud'));
vi.mock('#/platform/storage', () => ({ openStorage: () => ({ getItem: async () => null }) }));

beforeEach(() => fakeCloud.reset());

const LAMP = '@tovra.lighting.cw-ww.e27';

describe('the address of a request', () => {
  it.each<[string, { send: () => Promise<unknown>; path: string }]>([
    [
      'a product’s configuration',
      { send: () => appService.getDeviceConfig(LAMP), path: '/config/product/@tovra.lighting.cw-ww.e27' },
    ],
    [
      'a configuration whose id has special characters',
      {
        send: () => appService.getDeviceConfig('@tovra/e27?x=1'),
        path: '/config/product/@tovra/e27%3Fx%3D1',
      },
    ],
    [
      'the latest firmware',
      {
        send: () => appService.getLatestFirmware(LAMP, 'a/b', '2', 'v1.0 #1'),
        path: '/firmware/%40tovra.lighting.cw-ww.e27/a%2Fb/2?deviceFirmwareVersion=v1.0%20%231',
      },
    ],
    ['an image', { send: () => appService.getFirmwareDetails('7#?'), path: '/firmware/download/7%23%3F' }],
  ])('contains the encoded ids: %s', async (_, { send, path }) => {
    await send();
    expect(fakeCloud.requests).toMatchObject([{ url: ApiEndpoint.production + path }]);
  });

  it.each([
    ['a configuration', () => appService.getDeviceConfig('../../auth/profile')],
    ['the latest firmware', () => appService.getLatestFirmware('..', '..', 'healthz')],
    ['a list of firmware', () => appService.getFirmwareList(LAMP, '..')],
  ])('can’t be changed by a text from a device: %s', async (_, send) => {
    await expect(send()).rejects.toThrow('not allowed');
    expect(fakeCloud.requests).toEqual([]);
  });
});

describe('the latest firmware', () => {
  it.each([null, { firmwareVersion: null, firmwareImageId: null }])(
    'is empty, and no failure, if the cloud responds with %j',
    async (body) => {
      fakeCloud.respond.mockResolvedValue({ body });
      expect(await appService.getLatestFirmware(LAMP, 'tovra', '2')).toEqual({});
    },
  );
});

describe('a status of 304', () => {
  beforeEach(() => void fakeCloud.respond.mockResolvedValue({ status: 304 }));

  it('means that a configuration is unchanged', async () => {
    expect(await appService.getDeviceConfig(LAMP)).toBeUndefined();
  });

  it('means that the texts are unchanged', async () => {
    expect(await appService.getTranslations('tovra', 'index.json')).toBeUndefined();
  });
});

it('a configuration that can’t be fetched is a failure, and not unchanged', async () => {
  fakeCloud.respond.mockResolvedValue({ status: 500 });
  await expect(appService.getDeviceConfig(LAMP)).rejects.toMatchObject({ answer: { status: 500 } });
});

it('requests the fallback address of the app’s configuration with the same request id', async () => {
  fakeCloud.respond.mockResolvedValueOnce({ status: 404 }).mockResolvedValueOnce({ body: { version: '2' } });

  expect(await appService.getAppConfig('http://host/de', 'http://host/en')).toEqual({ version: '2' });
  const [first, second] = fakeCloud.requests;
  expect(second!.url).toBe('http://host/en');
  expect(second!.headers).toEqual(first!.headers);
});

it.each<[string, () => Promise<unknown>]>([
  ['a picture that a login waits for', () => appService.downloadBackgroundImage('http://host/skin.png', '4')],
  ['a configuration that a device waits for', () => appService.getDeviceConfig(LAMP).catch(() => {})],
  ['the check whether the cloud responds', () => appService.checkInternetConnection()],
])('stops waiting within a minute for %s', async (_, send) => {
  vi.useFakeTimers();
  neverRespond();
  const onEnd = vi.fn();

  void send().then(onEnd);
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();

  expect(onEnd).toHaveBeenCalledOnce();
});

describe('the cloud', () => {
  it('is available if it responds', async () => {
    expect(await appService.checkInternetConnection()).toBe(true);
  });

  it('is not available if it responds with an error', async () => {
    fakeCloud.respond.mockResolvedValue({ status: 503 });
    expect(await appService.checkInternetConnection()).toBe(false);
  });

  it('is not available if it doesn’t respond', async () => {
    fakeCloud.respond.mockRejectedValue(new Error('Network Error'));
    expect(await appService.checkInternetConnection()).toBe(false);
  });
});

/** Simulates a server that accepts requests, but never responds. Only a timeout ends them. */
function neverRespond() {
  fakeCloud.respond.mockImplementation(
    ({ timeout }) =>
      new Promise((_, reject) => {
        if (timeout) setTimeout(reject, timeout, new Error('timeout'));
      }),
  );
}

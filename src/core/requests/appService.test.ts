import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ApiEndpoint } from '../environment';
import { appService } from './appService';
import { fakeCloud } from './testing/fakeCloud';

// The app asks the cloud for configurations, texts and new firmware.

vi.mock('#/platform/http', () => import('./testing/fakeCloud'));
vi.mock('#/platform/storage', () => import('../testing/fakeStorage'));

const LAMP = '@tovra.lighting.cw-ww.e27';

beforeEach(() => fakeCloud.reset());

// A device reports its own ids, so an id could be an attempt to reach another address in the cloud.
describe('an id in the address of a request', () => {
  it.each([
    [
      'keeps "@" and "/" for a product’s configuration, because the cloud expects them',
      {
        send: () => appService.getDeviceConfig('@tovra/cw-ww.e27'),
        path: '/config/product/@tovra/cw-ww.e27',
      },
    ],
    [
      'adds no query',
      {
        send: () => appService.getDeviceConfig('e27?admin=1#x'),
        path: '/config/product/e27%3Fadmin%3D1%23x',
      },
    ],
    [
      'leads to no other folder, even if it is encoded',
      {
        send: () => appService.getDeviceConfig('%2e%2e/users'),
        path: '/config/product/%252e%252e/users',
      },
    ],
    [
      'is encoded completely for the latest firmware',
      {
        send: () => appService.getLatestFirmware('@lamp', 'a/b', '2'),
        path: '/firmware/%40lamp/a%2Fb/2',
      },
    ],
    [
      'can be followed by an encoded version',
      {
        send: () => appService.getLatestFirmware('lamp', 'tovra', '2', 'v1 #1'),
        path: '/firmware/lamp/tovra/2?deviceFirmwareVersion=v1%20%231',
      },
    ],
    [
      'is encoded completely for a firmware image',
      { send: () => appService.getFirmwareDetails('7#?'), path: '/firmware/download/7%23%3F' },
    ],
  ])('%s', async (_, { send, path }) => {
    await send();
    expect(fakeCloud.requests).toMatchObject([{ url: ApiEndpoint.production + path }]);
  });

  it.each([
    ['a product’s configuration', () => appService.getDeviceConfig('a/../../auth/profile')],
    ['the latest firmware', () => appService.getLatestFirmware('..', '..', 'healthz')], // would lead to "/healthz"
    ['a list of firmware', () => appService.getFirmwareList(LAMP, '..')],
  ])('is refused in a request for %s if it leads to another folder', async (_, send) => {
    await expect(send()).rejects.toThrow('not allowed');
    expect(fakeCloud.requests).toEqual([]);
  });
});

it('the request for a product’s configuration fails if the cloud responds with an error', async () => {
  fakeCloud.respond.mockResolvedValue({ status: 500 });
  await expect(appService.getDeviceConfig(LAMP)).rejects.toMatchObject({ answer: { status: 500 } });
});

it.each([
  ['a configuration', () => appService.getDeviceConfig(LAMP)],
  ['texts', () => appService.getTranslations('tovra', 'index.json')],
])('a request for %s returns undefined if the cloud responds with "not modified"', async (_, send) => {
  fakeCloud.respond.mockResolvedValue({ status: 304 });
  expect(await send()).toBeUndefined();
});

it.each([null, { firmwareVersion: null, firmwareImageId: null }])(
  'the latest firmware is empty if the cloud has none and responds with %j',
  async (body) => {
    fakeCloud.respond.mockResolvedValue({ body });
    expect(await appService.getLatestFirmware(LAMP, 'tovra', '2')).toEqual({});
  },
);

describe('if the app’s configuration is missing in the user’s language', () => {
  const GERMAN = 'http://host/de';
  const ENGLISH = 'http://host/en';
  beforeEach(() => {
    fakeCloud.respond.mockImplementation(async ({ url }) =>
      url === ENGLISH ? { body: { version: '2' } } : { status: 404 },
    );
  });

  it('the English one is used', async () => {
    expect(await appService.getAppConfig(GERMAN, ENGLISH)).toEqual({ version: '2' });
    expect(fakeCloud.requests).toMatchObject([{ url: GERMAN }, { url: ENGLISH }]);
  });

  it('both requests have the same id, by which the cloud’s log can match them', async () => {
    await appService.getAppConfig(GERMAN, ENGLISH);
    const [first, second] = fakeCloud.requests;
    expect(first!.headers).toHaveProperty('X-Request-Id');
    expect(second!.headers).toEqual(first!.headers);
  });
});

it.each([
  ['is available if it responds', { respond: async () => ({ status: 200 }), isAvailable: true }],
  [
    'is not available if it responds with an error',
    { respond: async () => ({ status: 503 }), isAvailable: false },
  ],
  [
    'is not available if it can’t be reached',
    { respond: () => Promise.reject(new Error('Network Error')), isAvailable: false },
  ],
])('the cloud %s', async (_, { respond, isAvailable }) => {
  fakeCloud.respond.mockImplementation(respond);
  expect(await appService.checkInternetConnection()).toBe(isAvailable);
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
      () => appService.downloadBackgroundImage('http://host/skin.png', 'theme'),
    ],
    ['the request for a product’s configuration', () => appService.getDeviceConfig('product')],
    ['the check whether the cloud is available', () => appService.checkInternetConnection()],
  ])('%s ends within a minute', async (_, send) => {
    const onEnd = vi.fn();
    void send().then(onEnd, onEnd); // a failure is an end, too
    await vi.advanceTimersByTimeAsync(60_000);
    expect(onEnd).toHaveBeenCalledOnce();
  });
});

/** Rejects when the request's own timeout has expired. A request without a timeout waits forever. */
function rejectAfterTimeout({ timeout }: { timeout?: number }) {
  return new Promise<never>((_, reject) => {
    if (timeout) setTimeout(reject, timeout, new Error('timeout'));
  });
}

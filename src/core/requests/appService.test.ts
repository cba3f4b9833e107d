import { beforeEach, describe, expect, it, vi } from 'vitest';
import { ApiEndpoint } from '../environment';
import { appService } from './appService';
import { fakeCloud } from './testing/fakeCloud';

// The app asks the cloud for configurations, texts and new firmware.

vi.mock('#/platform/http', () => import('./testing/fakeCloud'));
vi.mock('#/platform/storage', () => import('../testing/fakeStorage'));

const LAMP = '@tovra.lighting.cw-ww.e27';

beforeEach(() => fakeCloud.reset());

// A device reports its own ids, so an id could be an attempt to reach another address in the cloud.
describe('the address of a request', () => {
  it.each([
    // For a product's configuration, the cloud expects "@" and "/" as they are.
    {
      send: () => appService.getDeviceConfig('@tovra/cw-ww.e27'),
      path: '/config/product/@tovra/cw-ww.e27',
    },
    // Neither a query nor another folder can be added.
    {
      send: () => appService.getDeviceConfig('e27?admin=1#x'),
      path: '/config/product/e27%3Fadmin%3D1%23x',
    },
    { send: () => appService.getDeviceConfig('%2e%2e/users'), path: '/config/product/%252e%252e/users' },
    // For firmware, "@" and "/" are encoded as well.
    { send: () => appService.getLatestFirmware('@lamp', 'a/b', '2'), path: '/firmware/%40lamp/a%2Fb/2' },
    {
      send: () => appService.getLatestFirmware('lamp', 'tovra', '2', 'v1 #1'),
      path: '/firmware/lamp/tovra/2?deviceFirmwareVersion=v1%20%231',
    },
    { send: () => appService.getFirmwareDetails('7#?'), path: '/firmware/download/7%23%3F' },
  ])('contains encoded ids and versions: $path', async ({ send, path }) => {
    await send();
    expect(fakeCloud.requests).toMatchObject([{ url: ApiEndpoint.production + path }]);
  });

  it.each([
    ['a product’s configuration', () => appService.getDeviceConfig('a/../../auth/profile')],
    ['the latest firmware', () => appService.getLatestFirmware('..', '..', 'healthz')], // would lead to "/healthz"
    ['a list of firmware', () => appService.getFirmwareList(LAMP, '..')],
  ])('never leads to another folder: a request for %s fails', async (_, send) => {
    await expect(send()).rejects.toThrow('not allowed');
    expect(fakeCloud.requests).toEqual([]);
  });
});

it('the request for a product’s configuration fails if the cloud responds with an error', async () => {
  fakeCloud.respond.mockResolvedValue({ status: 500 });
  await expect(appService.getDeviceConfig(LAMP)).rejects.toMatchObject({ answer: { status: 500 } });
});

it.each([
  ['a product’s configuration', () => appService.getDeviceConfig(LAMP)],
  ['texts', () => appService.getTranslations('tovra', 'index.json')],
])('a request for %s returns undefined if the cloud responds with "not modified"', async (_, send) => {
  fakeCloud.respond.mockResolvedValue({ status: 304 });
  expect(await send()).toBeUndefined();
});

it.each([null, { firmwareVersion: null, firmwareImageId: null }])(
  'there is no newer firmware if the cloud responds with %j',
  async (body) => {
    fakeCloud.respond.mockResolvedValue({ body });
    expect(await appService.getLatestFirmware(LAMP, 'tovra', '2')).toEqual({});
  },
);

it('if the app’s configuration is missing in the user’s language, the English one is requested with the same id', async () => {
  fakeCloud.respond.mockResolvedValueOnce({ status: 404 });
  fakeCloud.respond.mockResolvedValueOnce({ body: { version: '2' } });

  expect(await appService.getAppConfig('http://host/de', 'http://host/en')).toEqual({ version: '2' });

  const id = expect.any(String); // for the cloud's log
  const [german, english] = fakeCloud.requests;
  expect(german).toMatchObject({ url: 'http://host/de', headers: { 'X-Request-Id': id } });
  expect(english).toMatchObject({ url: 'http://host/en', headers: german!.headers });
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

// Without a timeout, a request waits forever if the cloud accepts it but never responds.
it.each([
  [
    'the download of a theme’s picture',
    () => appService.downloadBackgroundImage('http://host/skin.png', 'theme'),
  ],
  ['the request for a product’s configuration', () => appService.getDeviceConfig('product')],
  ['the check whether the cloud is available', () => appService.checkInternetConnection()],
])('%s has a timeout of at most a minute', async (_, send) => {
  await send();

  const [request] = fakeCloud.requests;
  expect(request!.timeout).toBeGreaterThan(0);
  expect(request!.timeout).toBeLessThanOrEqual(60_000);
});

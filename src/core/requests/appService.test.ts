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
    [
      'for a product’s configuration contains "@" and "/" as they are',
      { send: () => appService.getDeviceConfig('@tovra/ww.e27'), path: '/config/product/@tovra/ww.e27' },
    ],
    [
      'for a product’s configuration gets no query from the product id',
      {
        send: () => appService.getDeviceConfig('e27?admin=1#x'),
        path: '/config/product/e27%3Fadmin%3D1%23x',
      },
    ],
    [
      'for a product’s configuration can’t lead to another folder through encoded dots',
      { send: () => appService.getDeviceConfig('%2e%2e/users'), path: '/config/product/%252e%252e/users' },
    ],
    [
      'for the latest firmware contains "@" and "/" encoded',
      { send: () => appService.getLatestFirmware('@lamp', 'a/b', '2'), path: '/firmware/%40lamp/a%2Fb/2' },
    ],
    [
      'for the latest firmware contains the device’s current version',
      {
        send: () => appService.getLatestFirmware('lamp', 'tovra', '2', 'v1 #1'),
        path: '/firmware/lamp/tovra/2?deviceFirmwareVersion=v1%20%231',
      },
    ],
    [
      'for a firmware image contains its encoded id',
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

describe('a request for firmware', () => {
  const newFirmware = { firmwareVersion: 'V1.1.1.1305', firmwareImageId: '7' };

  it('returns the latest version', async () => {
    fakeCloud.respond.mockResolvedValue({ body: newFirmware });
    expect(await appService.getLatestFirmware(LAMP, 'tovra', '2')).toEqual(newFirmware);
  });

  it.each([null, { firmwareVersion: null, firmwareImageId: null }])(
    'returns no version if the cloud responds with %j',
    async (body) => {
      fakeCloud.respond.mockResolvedValue({ body });
      expect(await appService.getLatestFirmware(LAMP, 'tovra', '2')).toEqual({});
    },
  );

  it('returns a list of versions for the device’s current one', async () => {
    fakeCloud.respond.mockResolvedValue({ body: [newFirmware] });
    expect(await appService.getFirmwareList('lamp', '2', 'v1 #1')).toEqual([newFirmware]);

    const path = '/firmware/listByProductId/lamp/2?deviceFirmwareVersion=v1%20%231';
    expect(fakeCloud.requests).toMatchObject([{ url: ApiEndpoint.production + path }]);
  });

  it('returns the address of an image', async () => {
    const image = { versionNumber: 'V1.1.1.1305', firmwareImageUrl: 'http://host/image' };
    fakeCloud.respond.mockResolvedValue({ body: image });
    expect(await appService.getFirmwareDetails('7')).toEqual(image);
  });
});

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

  it('both requests have the same id in the cloud’s log', async () => {
    await appService.getAppConfig(GERMAN, ENGLISH);

    const [german, english] = fakeCloud.requests;
    expect(german!.headers).toMatchObject({ 'X-Request-Id': expect.any(String) });
    expect(english!.headers).toEqual(german!.headers);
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

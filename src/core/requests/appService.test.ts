import { beforeEach, describe, expect, it, vi } from 'vitest';
import { ApiEndpoint, TRANSLATIONS_URL } from '../environment';
import { appService } from './appService';
import { fakeCloud } from './testing/fakeCloud';

// The app asks the cloud for configurations, texts and new firmware.

vi.mock('#/platform/http', () => import('./testing/fakeCloud'));
vi.mock('#/platform/storage', () => import('../testing/fakeStorage'));

const CLOUD = ApiEndpoint.production;
const LAMP = '@tovra.lighting.cw-ww.e27';
const sentUrls = () => fakeCloud.requests.map(({ url }) => url);

beforeEach(() => fakeCloud.reset());

const firmware = { firmwareVersion: 'V1.1.1.13', firmwareImageId: '7', firmwareImageUrl: 'http://host/7' };

// Devices report most of the ids and versions. They can contain anything, so the app has to encode them.
it.each([
  [
    'the latest firmware', // only in this request, the cloud expects "@" and "/" to be encoded as well
    {
      send: () => appService.getLatestFirmware('@lamp', 'a/b', '2#', 'v1 #1'),
      url: `${CLOUD}/firmware/%40lamp/a%2Fb/2%23?deviceFirmwareVersion=v1%20%231`,
      response: firmware,
    },
  ],
  [
    'the link to a firmware image',
    {
      send: () => appService.getFirmwareDetails('7#?'),
      url: `${CLOUD}/firmware/download/7%23%3F`,
      response: firmware,
    },
  ],
  [
    'the list of firmware',
    {
      send: () => appService.getFirmwareList('@tovra/e27?', '2#', 'v1 #1'),
      url: `${CLOUD}/firmware/listByProductId/@tovra/e27%3F/2%23?deviceFirmwareVersion=v1%20%231`,
      response: [firmware],
    },
  ],
  [
    'the configuration of a product',
    {
      send: () => appService.getDeviceConfig('@tovra/e27?'),
      url: `${CLOUD}/config/product/@tovra/e27%3F`,
      response: { traits: [] },
    },
  ],
  [
    'a file with texts',
    {
      send: () => appService.getTranslations('tovra', 'de/translations.json'),
      url: `${TRANSLATIONS_URL}/de/translations.json`,
      response: { ok: 'OK' },
    },
  ],
])(
  'the request for %s has the right address, and returns the response',
  async (_, { send, url, response }) => {
    fakeCloud.respond.mockResolvedValue({ body: response });

    const result = await send();

    expect.soft(sentUrls()).toEqual([url]);
    expect(result).toEqual(response);
  },
);

it.each([
  ['the configuration of a product', () => appService.getDeviceConfig('..')],
  ['the latest firmware', () => appService.getLatestFirmware('..', '..', 'healthz')], // would lead to "/healthz"
  ['the list of firmware', () => appService.getFirmwareList(LAMP, '..')],
])('%s is not requested if an id would lead to another address', async (_, send) => {
  await expect(send()).rejects.toThrow('not allowed');
  expect(fakeCloud.requests).toEqual([]);
});

it('the latest firmware is requested without a version if the device has reported none', async () => {
  await appService.getLatestFirmware('lamp', 'tovra', '2');
  expect(sentUrls()).toEqual([`${CLOUD}/firmware/lamp/tovra/2`]);
});

it.each([null, { firmwareVersion: null, firmwareImageId: null }])(
  'the latest firmware is empty if the cloud has none and responds with %j',
  async (body) => {
    fakeCloud.respond.mockResolvedValue({ body });
    expect(await appService.getLatestFirmware(LAMP, 'tovra', '2')).toEqual({});
  },
);

it.each([
  ['the configuration of a product', () => appService.getDeviceConfig(LAMP)],
  ['a file with texts', () => appService.getTranslations('tovra', 'index.json')],
])('%s is undefined if the cloud responds with "not modified"', async (_, send) => {
  fakeCloud.respond.mockResolvedValue({ status: 304 });
  expect(await send()).toBeUndefined();
});

it('the configuration of a product fails to load if the cloud responds with an error', async () => {
  fakeCloud.respond.mockResolvedValue({ status: 500 });
  await expect(appService.getDeviceConfig(LAMP)).rejects.toMatchObject({ answer: { status: 500 } });
});

it('the app’s configuration is requested in English if it is missing in the user’s language', async () => {
  fakeCloud.respond.mockImplementation(async ({ url }) =>
    url === 'http://host/en' ? { body: { version: '2' } } : { status: 404 },
  );

  expect(await appService.getAppConfig('http://host/de', 'http://host/en')).toEqual({ version: '2' });

  expect(sentUrls()).toEqual(['http://host/de', 'http://host/en']);
  const [german, english] = fakeCloud.requests;
  expect(german!.headers).toMatchObject({ 'X-Request-Id': expect.any(String) });
  expect(english!.headers).toEqual(german!.headers); // the same id links the two requests in the cloud's log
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
  ['the download of a picture', () => appService.downloadBackgroundImage('http://host/skin.png', 'theme')],
  ['the request for a product’s configuration', () => appService.getDeviceConfig('product')],
  ['the check whether the cloud is available', () => appService.checkInternetConnection()],
])('%s has a timeout of at most a minute', async (_, send) => {
  await send();

  const [request] = fakeCloud.requests;
  expect(request!.timeout).toBeGreaterThan(0);
  expect(request!.timeout).toBeLessThanOrEqual(60_000);
});

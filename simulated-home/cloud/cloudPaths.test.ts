import { afterEach, beforeEach, expect, it } from 'vitest';
import { type CloudCaller, createCaller } from '../testing/createCaller.ts';
import { type SimulatedHome, startSimulatedHome } from '../testing/startSimulatedHome.ts';

// What an app needs in most of its calls is proved by the examples on the page docs/devices.md. These tests prove the rest.

let home: SimulatedHome;
let app: CloudCaller;
beforeEach(async () => {
  home = await startSimulatedHome();
  app = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
});
afterEach(() => home.close());

/** Sends a request of the demo account. Names such as "{Sofa lamp}" stand for the ids of these devices in the cloud. */
const request = (call: string, body?: object) =>
  app(
    call.replace(/\{(.+)\}/, (_, name) => home.device(name).record.cloudDeviceId),
    body,
  );

it.each([
  [
    'the rooms, the group and the Wi-Fi of the home',
    {
      call: 'GET /settings',
      body: {
        rooms: [{ name: 'Kitchen' }, { name: 'Living room' }, { name: 'Bedroom' }],
        deviceGroups: [{ name: 'Evening light' }],
        configuration: { ssid: 'Home' },
      },
    },
  ],
  [
    'the state of a lamp',
    {
      call: 'GET /device/{Kitchen lamp}/state',
      body: { connected: true, status: 'off', fwversion: 'V1.1.1.105' },
    },
  ],
  [
    'the firmware version and the product of a lamp',
    {
      call: 'GET /device/{Sofa lamp}/info',
      body: { app_ver: 'V1.1.1.310', product_id: '@tovra.lighting.rgb-cw-ww.e27' },
    },
  ],
  [
    'the weather',
    {
      call: 'GET /weather-service/forecast/hourly/52.52/13.41',
      body: {
        data: {
          instant: { details: { air_temperature: expect.any(Number) } },
          next_1_hours: { summary: { symbol_code: expect.any(String) } },
        },
      },
    },
  ],
  [
    'the air quality',
    {
      call: 'GET /weather-service/forecast/hourly/airquality/geo/52.52/13.41',
      body: { region: [{ city: 'Berlin' }], PM2: { unit: 'µg/m³' } },
    },
  ],
  [
    'what the app shows for a product',
    {
      call: 'GET /config/product/@tovra.cleaning.zr2',
      body: {
        deviceTypeId: 'vacuumrobot',
        widgets: [
          { widget: '@pmr/widget/vacuumcleaner-default' },
          { widget: '@pmr/widget/vacuumcleaner-zr2' },
        ],
      },
    },
  ],
  [
    'the German terms of use',
    {
      call: 'GET /legal/termsOfUse?locale=de',
      body: { version: '2020-08-25', content: expect.stringContaining('# Nutzungsbedingungen') },
    },
  ],
  [
    'the English privacy policy',
    {
      call: 'GET /legal/dataPrivacyPolicy?locale=en',
      body: { content: expect.stringContaining('# Privacy policy') },
    },
  ],
])('the cloud returns %s', async (_what, { call, body }) => {
  expect(await request(call)).toMatchObject({ status: 200, body });
});

it('the cloud returns scenes for lamps and for purifiers', async () => {
  const { status, body } = await request('GET /effects');

  expect(status).toBe(200);
  expect(body).toContainEqual(expect.objectContaining({ id: 100, cwww: true })); // for lamps
  expect(body).toContainEqual(expect.objectContaining({ id: 205, air_purifier: true }));
});

it.each([
  [
    'learn that a lamp refuses an invalid value',
    {
      call: 'POST /device/{Kitchen lamp}/state',
      sent: { payload: { status: 7 } },
      body: { connected: true, error: expect.any(String) },
    },
  ],
  [
    'start the vacuum, which answers with its mode',
    {
      call: 'POST /device/{Robot vacuum}/state',
      sent: { payload: { cleaning: 'on', action: 'set' } },
      body: { workingmode: 3 }, // the smart mode
    },
  ],
  [
    'rename a lamp',
    {
      call: 'PUT /device/{Bedside lamp}',
      sent: { name: 'Reading lamp' },
      body: { name: 'Reading lamp' },
    },
  ],
])('through the cloud, an app can %s', async (_what, { call, sent, body }) => {
  expect(await request(call, sent)).toMatchObject({ status: 200, body });
});

it('a request to a lamp can’t reach the cloud’s own paths', async () => {
  expect(await request('GET /healthz')).toMatchObject({ status: 200 }); // a path of the cloud
  const getHealth = { path: '../../healthz', method: 'GET' };

  expect(await request('POST /device/{Sofa lamp}/rest/command', getHealth)).toMatchObject({ status: 404 });
});

it.each([
  ['an unknown device', { call: 'GET /device/unknown/state', status: 404 }],
  ['an unknown product', { call: 'GET /config/product/@tovra.toaster', status: 404 }],
  [
    'the weather at no valid place',
    { call: 'GET /weather-service/forecast/hourly/north/13.41', status: 400 },
  ],
])('a request for %s is refused', async (_what, { call, status }) => {
  expect(await request(call)).toMatchObject({ status });
});

it.each([
  'GET /settings',
  'POST /device/group/state',
  'GET /alexa/code',
  'POST /c/F10001-7K2M', // checks whether the air filter with this code is still free
  'GET /auth/profile',
])('%s needs a login', async (call) => {
  const requestWithoutLogin = createCaller(home.cloud);

  expect(await requestWithoutLogin(call)).toMatchObject({ status: 401 });
});

import { afterAll, beforeAll, expect, it } from 'vitest';
import { type CloudCaller, createCaller } from '../testing/createCaller.ts';
import { type SimulatedHome, startSimulatedHome } from '../testing/startSimulatedHome.ts';

let home: SimulatedHome;
let app: CloudCaller;
beforeAll(async () => {
  home = await startSimulatedHome();
  app = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
});
afterAll(() => home.close());

/** Sends a request of the demo account. Names such as "{Sofa lamp}" stand for the ids of these devices in the cloud. */
const request = (call: string, body?: object) =>
  app(
    call.replace(/\{(.+)\}/, (_, name) => home.device(name).record.cloudDeviceId),
    body,
  );

it.each([
  [
    'the rooms, the group and the Wi-Fi of the home',
    'GET /settings',
    {
      rooms: [{ name: 'Kitchen' }, { name: 'Living room' }, { name: 'Bedroom' }],
      deviceGroups: [{ name: 'Evening light' }],
      configuration: { ssid: 'Home' },
    },
  ],
  [
    'the state of a lamp',
    'GET /device/{Kitchen lamp}/state',
    { connected: true, status: 'off', fwversion: 'V1.1.1.105' },
  ],
  [
    'the firmware version and the product of a lamp',
    'GET /device/{Sofa lamp}/info',
    { app_ver: 'V1.1.1.310', product_id: '@tovra.lighting.rgb-cw-ww.e27' },
  ],
  ['a lamp’s answer to a ping', 'GET /device/{Sofa lamp}/ping', { type: 'pong' }],
  [
    'the weather',
    'GET /weather-service/forecast/hourly/52.52/13.41',
    {
      data: {
        instant: { details: { air_temperature: expect.any(Number) } },
        next_1_hours: { summary: { symbol_code: expect.any(String) } },
      },
    },
  ],
  [
    'the air quality',
    'GET /weather-service/forecast/hourly/airquality/geo/52.52/13.41',
    { region: [{ city: 'Berlin' }], PM2: { unit: 'µg/m³' } },
  ],
  [
    'what the app shows for a product',
    'GET /config/product/@tovra.cleaning.zr2',
    {
      deviceTypeId: 'vacuumrobot',
      widgets: [{ widget: '@pmr/widget/vacuumcleaner-default' }, { widget: '@pmr/widget/vacuumcleaner-zr2' }],
    },
  ],
  [
    'the German terms of use',
    'GET /legal/termsOfUse?locale=de',
    { version: '2020-08-25', content: expect.stringContaining('# Nutzungsbedingungen') },
  ],
  [
    'the English privacy policy',
    'GET /legal/dataPrivacyPolicy?locale=en',
    { content: expect.stringContaining('# Privacy policy') },
  ],
  ['when texts last changed', 'GET /translations/index.json', { updatedAt: expect.any(String) }],
])('the cloud returns %s', async (_what, call, body) => {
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
    'with its new state if it is switched on',
    {
      call: 'POST /device/{Dining lamp}/state',
      sent: { payload: { status: 'on' } },
      answer: { connected: true, status: 'on' },
    },
  ],
  [
    'with an error if a value is invalid',
    {
      call: 'POST /device/{Kitchen lamp}/state',
      sent: { payload: { status: 7 } },
      answer: { connected: true, error: expect.any(String) },
    },
  ],
  [
    'with its mode if it is a vacuum that starts to clean',
    {
      call: 'POST /device/{Robot vacuum}/state',
      sent: { payload: { cleaning: 'on', action: 'set' } },
      answer: { workingmode: 3 }, // the smart mode
    },
  ],
  [
    'how many routines it has',
    {
      call: 'POST /device/{Sofa lamp}/command',
      sent: { type: 'routine', action: 'count' },
      answer: { type: 'slot_count', used: 0, max: 12 },
    },
  ],
  [
    'with its new name',
    {
      call: 'PUT /device/{Bedside lamp}',
      sent: { name: 'Reading lamp' },
      answer: { name: 'Reading lamp' },
    },
  ],
  [
    'at its own paths',
    {
      call: 'POST /device/{Sofa lamp}/rest/command',
      sent: { path: 'system/info', method: 'GET' },
      answer: { hw_version: '3' },
    },
  ],
])('through the cloud, a device answers %s', async (_what, { call, sent, answer }) => {
  expect(await request(call, sent)).toMatchObject({ status: 200, body: answer });
});

it('a request to a lamp can’t reach the cloud’s own paths', async () => {
  expect(await request('GET /healthz')).toMatchObject({ status: 200 }); // a path of the cloud
  const getHealth = { path: '../../healthz', method: 'GET' };

  expect(await request('POST /device/{Sofa lamp}/rest/command', getHealth)).toMatchObject({ status: 404 });
});

it.each([
  ['an unknown device', 'GET /device/unknown/state', { status: 404 }],
  ['an unknown product', 'GET /config/product/@tovra.toaster', { status: 404 }],
  ['the weather at no valid place', 'GET /weather-service/forecast/hourly/north/13.41', { status: 400 }],
])('a request for %s is refused', async (_what, call, refusal) => {
  expect(await request(call)).toMatchObject(refusal);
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

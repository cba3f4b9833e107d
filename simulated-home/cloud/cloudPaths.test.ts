import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { type CloudCaller, createCaller } from '../testing/createCaller.ts';
import { startTestHome, type TestHome } from '../testing/startTestHome.ts';

// The paths of the simulated cloud, called like an app of the demo account. Its home has three rooms and a group.
// "{Sofa lamp}" stands for the id of this device in the cloud.

const SMART_CLEANING = 3;
const SCENE_FOR_LAMPS = 100;
const SCENE_FOR_PURIFIERS = 205;

let home: TestHome;
let app: CloudCaller;
beforeAll(async () => {
  home = await startTestHome();
  app = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
});
afterAll(() => home.close());

describe('the cloud answers with', () => {
  it.each<[what: string, call: string, exchange: { body?: object; answer: unknown }]>([
    [
      'the rooms, the group and the Wi-Fi of the home',
      'GET /settings',
      { answer: { rooms: [{}, {}, {}], deviceGroups: [{}], configuration: { ssid: 'Home' } } },
    ],
    [
      'the state of a lamp',
      'GET /device/{Kitchen lamp}/state',
      { answer: { connected: true, status: 'off', fwversion: 'V1.1.1.105' } },
    ],
    [
      'the new state of a lamp that it has switched on',
      'POST /device/{Dining lamp}/state',
      { body: { payload: { status: 'on' } }, answer: { connected: true, status: 'on' } },
    ],
    [
      'the mode in which a vacuum has started to clean',
      'POST /device/{Robot vacuum}/state',
      { body: { payload: { cleaning: 'on', action: 'set' } }, answer: { workingmode: SMART_CLEANING } },
    ],
    [
      'the number of routines on a lamp',
      'POST /device/{Sofa lamp}/command',
      {
        body: { type: 'routine', action: 'count' },
        answer: { type: 'slot_count', used: 0, max: 12 },
      },
    ],
    [
      'what a lamp answers at one of its own paths',
      'POST /device/{Sofa lamp}/rest/command',
      { body: { path: 'system/info', method: 'GET' }, answer: { hw_version: '3' } },
    ],
    [
      'the firmware version and the product of a lamp',
      'GET /device/{Sofa lamp}/info',
      { answer: { app_ver: 'V1.1.1.310', product_id: '@tovra.lighting.rgb-cw-ww.e27' } },
    ],
    ['the pong of a lamp', 'GET /device/{Sofa lamp}/ping', { answer: { type: 'pong' } }],
    [
      'the new name of a lamp',
      'PUT /device/{Bedside lamp}',
      { body: { name: 'Reading lamp' }, answer: { name: 'Reading lamp' } },
    ],
    [
      'the weather',
      'GET /weather-service/forecast/hourly/52.52/13.41',
      {
        answer: {
          data: {
            instant: { details: { air_temperature: expect.any(Number) } },
            next_1_hours: { summary: { symbol_code: expect.any(String) } },
          },
        },
      },
    ],
    [
      'the air quality',
      'GET /weather-service/forecast/hourly/airquality/geo/52.52/13.41',
      { answer: { region: [{ city: 'Berlin' }], PM2: { unit: 'µg/m³' } } },
    ],
    [
      'what the app shows for a product',
      'GET /config/product/@tovra.cleaning.zr2',
      { answer: { deviceTypeId: 'vacuumrobot', widgets: [{}, {}] } },
    ],
    [
      'the German terms of use',
      'GET /legal/termsOfUse?locale=de',
      { answer: { version: '2020-08-25', content: expect.stringContaining('# Nutzungsbedingungen') } },
    ],
    [
      'the English privacy policy',
      'GET /legal/dataPrivacyPolicy?locale=en',
      { answer: { content: expect.stringContaining('# Privacy policy') } },
    ],
    [
      'the time at which texts last changed',
      'GET /translations/index.json',
      { answer: { updatedAt: expect.any(String) } },
    ],
  ])('%s', async (_what, call, { body, answer }) => {
    expect(await request(call, body)).toMatchObject({ status: 200, body: answer });
  });

  it('the scenes for lamps and for purifiers', async () => {
    const { status, body } = await request('GET /effects');

    expect(status).toBe(200);
    expect(body).toContainEqual(expect.objectContaining({ id: SCENE_FOR_LAMPS, cwww: true }));
    expect(body).toContainEqual(expect.objectContaining({ id: SCENE_FOR_PURIFIERS, air_purifier: true }));
  });

  it('the error of a lamp that refuses a value', async () => {
    const invalidState = { payload: { status: 7 } };

    expect(await request('POST /device/{Kitchen lamp}/state', invalidState)).toMatchObject({
      status: 200,
      body: { connected: true, error: expect.any(String) },
    });
  });
});

it.each([
  ['an unknown device', 'GET /device/unknown/state', { status: 404 }],
  ['an unknown product', 'GET /config/product/@tovra.toaster', { status: 404 }],
  ['the weather at no valid place', 'GET /weather-service/forecast/hourly/north/13.41', { status: 400 }],
])('a request for %s is refused', async (_what, call, refusal) => {
  expect(await request(call)).toMatchObject(refusal);
});

it('a request that the cloud passes on to a device can’t reach the cloud’s own paths', async () => {
  expect(await request('GET /healthz')).toMatchObject({ status: 200 });

  const answer = await request('POST /device/{Sofa lamp}/rest/command', {
    path: '../../healthz',
    method: 'GET',
  });

  expect(answer).toMatchObject({ status: 404 });
});

it.each([
  'GET /settings',
  'POST /device/group/state',
  'GET /alexa/code',
  'POST /c/F10001-7K2M', // checks whether the air filter with this code is still free
  'GET /auth/profile',
])('%s needs a login', async (call) => {
  const withoutLogin = createCaller(home.cloud);

  expect(await withoutLogin(call)).toMatchObject({ status: 401 });
});

const request = (call: string, body?: object) =>
  app(
    call.replace(/\{([^}]+)\}/g, (_, name) => home.device(name).record.cloudDeviceId),
    body,
  );

import { afterAll, beforeAll, expect, it } from 'vitest';
import { type CloudCaller, createCaller } from '../testing/createCaller.ts';
import { startTestHome, type TestHome } from '../testing/startTestHome.ts';

let home: TestHome;
let demo: CloudCaller;
beforeAll(async () => {
  home = await startTestHome();
  demo = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
});
afterAll(() => home.close());

/** Replaces the name of a device in a path, such as "{Sofa lamp}", with the device's id in the cloud. */
const fillIn = (path: string) =>
  path.replace(/\{([^}]+)\}/g, (_, name) => home.device(name).record.cloudDeviceId);

// biome-ignore format: one path per row
it.each<[path: string, exchange: { body?: object; answer: unknown }]>([
  ['GET /settings', { answer: { rooms: [{}, {}, {}], deviceGroups: [{}], configuration: { ssid: 'Home' } } }],
  ['GET /device/{Kitchen lamp}/state', { answer: { connected: true, status: 'off', fwversion: 'V1.1.1.105' } }],
  ['POST /device/{Dining lamp}/state', { body: { payload: { status: 'on' } }, answer: { connected: true, status: 'on' } }],
  ['POST /device/{Robot vacuum}/state', { body: { payload: { cleaning: 'on', action: 'set' } }, answer: { workingmode: 3 } }],
  ['POST /device/{Sofa lamp}/command', { body: { type: 'routine', action: 'count' }, answer: { type: 'slot_count', used: 0, max: 12 } }],
  ['POST /device/{Sofa lamp}/rest/command', { body: { path: 'system/info', method: 'GET' }, answer: { hw_version: '3' } }],
  ['GET /device/{Sofa lamp}/info', { answer: { app_ver: 'V1.1.1.310', product_id: '@tovra.lighting.rgb-cw-ww.e27' } }],
  ['GET /device/{Sofa lamp}/ping', { answer: { type: 'pong' } }],
  ['PUT /device/{Sofa lamp}', { body: { name: 'Reading lamp' }, answer: { name: 'Reading lamp' } }],
  ['GET /device/history/{Robot vacuum}', { answer: {} }],
  ['GET /weather-service/forecast/hourly/52.52/13.41', { answer: { data: { instant: { details: { air_temperature: expect.any(Number) } }, next_1_hours: { summary: { symbol_code: expect.any(String) } } } } }],
  ['GET /weather-service/forecast/hourly/airquality/geo/52.52/13.41', { answer: { region: [{ city: 'Berlin' }], PM2: { unit: 'µg/m³' } } }],
  ['GET /config/product/@tovra.cleaning.zr2', { answer: { deviceTypeId: 'vacuumrobot', widgets: [{}, {}] } }],
  ['GET /legal/termsOfUse?locale=de', { answer: { version: '2020-08-25', content: expect.stringContaining('# Nutzungsbedingungen') } }],
  ['GET /legal/dataPrivacyPolicy?locale=en', { answer: { content: expect.stringContaining('# Privacy policy') } }],
  ['GET /translations/index.json', { answer: { updatedAt: expect.any(String) } }],
])('answers %s', async (path, { body, answer }) => {
  expect(await demo(fillIn(path), body)).toMatchObject({ status: 200, body: answer });
});

it('answers GET /effects with the scenes for lamps and purifiers', async () => {
  const { status, body } = await demo('GET /effects');

  expect(status).toBe(200);
  expect(body).toContainEqual(expect.objectContaining({ id: 100, cwww: true }));
  expect(body).toContainEqual(expect.objectContaining({ id: 205, air_purifier: true }));
});

it('passes on that a device refuses a value', async () => {
  const answer = await demo(fillIn('POST /device/{Kitchen lamp}/state'), { payload: { status: 7 } });

  expect(answer).toMatchObject({ status: 200, body: { connected: true, error: expect.any(String) } });
});

it.each([
  ['GET /device/unknown/state', { status: 404 }],
  ['GET /config/product/@tovra.toaster', { status: 404 }],
  ['GET /weather-service/forecast/hourly/north/13.41', { status: 400 }],
])('refuses %s', async (path, refusal) => {
  expect(await demo(path)).toMatchObject(refusal);
});

it('finds nothing outside the paths of a device', async () => {
  const request = { path: '../../nowhere', method: 'GET' };

  expect(await demo(fillIn('POST /device/{Sofa lamp}/rest/command'), request)).toMatchObject({ status: 404 });
});

it.each([
  'GET /settings',
  'POST /device/group/state',
  'GET /alexa/code',
  'POST /c/F10001-7K2M',
  'GET /auth/profile',
])('requires a login for %s', async (path) => {
  const withoutLogin = createCaller(home.cloud);

  expect(await withoutLogin(path, [])).toMatchObject({ status: 401 });
});

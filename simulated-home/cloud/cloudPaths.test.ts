/*
 * Sends read requests to a simulated cloud and compares the answers with tables of expected ones.
 * One home and one login serve all tests, which works because no test depends on what another has
 * done. The tables cover readable paths, requests that are refused, and paths that answer 401
 * without a login.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type CloudCaller, createCaller } from '../testing/createCaller.ts';
import { type SimulatedHome, startSimulatedHome } from '../testing/startSimulatedHome.ts';

// Requests to the cloud that change nothing, and need no device. The page docs/devices.md shows more requests, which
// `documentedExamples.test.ts` sends.

let home: SimulatedHome;
let app: CloudCaller;
beforeAll(async () => {
  home = await startSimulatedHome();
  app = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
});
afterAll(() => home.close());

// The first column only fills the test title. Bodies are compared in part, so an answer may have
// more properties, but a listed array must have the same length: the vacuum has exactly two
// widgets.
it.each([
  [
    'the weather in Berlin',
    'GET /weather-service/forecast/hourly/52.52/13.41',
    { data: { instant: { details: { air_temperature: expect.any(Number) } } } },
  ],
  [
    'the air quality in Berlin',
    'GET /weather-service/forecast/hourly/airquality/geo/52.52/13.41',
    { region: [{ city: 'Berlin' }], PM2: { unit: 'µg/m³' } },
  ],
  [
    'the controls of a vacuum',
    'GET /config/product/@tovra.cleaning.zr2',
    {
      deviceTypeId: 'vacuumrobot',
      widgets: [{ widget: '@pmr/widget/vacuumcleaner-default' }, { widget: '@pmr/widget/vacuumcleaner-zr2' }],
    },
  ],
  [
    'the terms of use in German',
    'GET /legal/termsOfUse?locale=de',
    { version: '2020-08-25', content: expect.stringContaining('# Nutzungsbedingungen') },
  ],
  [
    'the privacy policy',
    'GET /legal/dataPrivacyPolicy?locale=en',
    { content: expect.stringContaining('# Privacy policy') },
  ],
])('apps can read %s', async (_what, call, body) => {
  expect(await app(call)).toMatchObject({ status: 200, body });
});

// These calls are sent with a login, so a missing one can't be the reason for the refusal. A
// malformed coordinate gives 400, while something that doesn't exist gives 404.
it.each([
  ['a path that the cloud doesn’t have', { call: 'GET /nowhere', status: 404 }],
  ['an unknown product', { call: 'GET /config/product/@tovra.toaster', status: 404 }],
  ['an invalid place', { call: 'GET /weather-service/forecast/hourly/north/13.41', status: 400 }],
])('a request for %s is refused', async (_what, { call, status }) => {
  expect(await app(call)).toMatchObject({ status });
});

it.each([
  'GET /settings',
  'POST /device/group/state',
  'GET /alexa/code',
  'POST /c/F10001-7K2M', // checks whether the air filter with this code is still free
  'GET /auth/profile',
])('%s needs a login', async (call) => {
  // This caller never logs in. The POST calls also lack a body, and still have to fail with 401.
  const requestWithoutLogin = createCaller(home.cloud);

  expect(await requestWithoutLogin(call)).toMatchObject({ status: 401 });
});

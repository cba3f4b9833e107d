/*
 * Requests the cloud's general information as a logged-in app and checks the parts that matter to
 * it. All requests are GETs, so the tests can share one home. Most expectations use
 * `toMatchObject`, which ignores additional fields in the answers.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type CloudCaller, createCaller } from '../testing/createCaller.ts';
import { startTestHome, type TestHome } from '../testing/startTestHome.ts';

// The simulated cloud also has information that is the same for all homes: the weather, products and texts.

let home: TestHome;
let app: CloudCaller;
beforeAll(async () => {
  home = await startTestHome();
  app = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
});
afterAll(() => home.close());

it('the cloud forecasts the weather', async () => {
  // Forecast values may vary, so just their types are checked.
  expect(await app('GET /weather-service/forecast/hourly/52.52/13.41')).toMatchObject({
    status: 200,
    body: {
      data: {
        instant: { details: { air_temperature: expect.any(Number) } },
        next_1_hours: { summary: { symbol_code: expect.any(String) } },
      },
    },
  });
});

it('the cloud returns the air quality', async () => {
  // Uses the same coordinates as the forecast, for which the cloud names Berlin.
  expect(await app('GET /weather-service/forecast/hourly/airquality/geo/52.52/13.41')).toMatchObject({
    status: 200,
    body: { region: [{ city: 'Berlin' }], PM2: { unit: 'µg/m³' } },
  });
});

it('the cloud returns what the app shows for a product', async () => {
  // Arrays must match in length and order, so a third widget would fail this test.
  expect(await app('GET /config/product/@tovra.cleaning.zr2')).toMatchObject({
    status: 200,
    body: {
      deviceTypeId: 'vacuumrobot',
      widgets: [{ widget: '@pmr/widget/vacuumcleaner-default' }, { widget: '@pmr/widget/vacuumcleaner-zr2' }],
    },
  });
});

it('the cloud returns the German terms of use', async () => {
  // `locale` selects the language, which the heading of the text proves.
  expect(await app('GET /legal/termsOfUse?locale=de')).toMatchObject({
    status: 200,
    body: { version: '2020-08-25', content: expect.stringContaining('# Nutzungsbedingungen') },
  });
});

it('the cloud returns the English privacy policy', async () => {
  expect(await app('GET /legal/dataPrivacyPolicy?locale=en')).toMatchObject({
    status: 200,
    body: { content: expect.stringContaining('# Privacy policy') },
  });
});

it('the cloud returns when texts last changed', async () => {
  expect(await app('GET /translations/index.json')).toMatchObject({
    status: 200,
    body: { updatedAt: expect.any(String) },
  });
});

// Each row has the words for the test's name, the request and the expected refusal. "north" stands
// where a latitude belongs.
it.each([
  ['an unknown product', 'GET /config/product/@tovra.toaster', { status: 404 }],
  ['the weather at no valid place', 'GET /weather-service/forecast/hourly/north/13.41', { status: 400 }],
])('a request for %s is refused', async (_what, call, refusal) => {
  // The caller resolves for refused requests too, so the status can be compared like any other
  // answer.
  expect(await app(call)).toMatchObject(refusal);
});

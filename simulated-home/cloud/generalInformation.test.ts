import { afterAll, beforeAll, describe, expect, it } from 'vitest';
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

describe('the cloud answers with', () => {
  it.each([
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
        widgets: [
          { widget: '@pmr/widget/vacuumcleaner-default' },
          { widget: '@pmr/widget/vacuumcleaner-zr2' },
        ],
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
    [
      'the time at which texts last changed',
      'GET /translations/index.json',
      { updatedAt: expect.any(String) },
    ],
  ])('%s', async (_what, call, answer) => {
    expect(await app(call)).toMatchObject({ status: 200, body: answer });
  });
});

it.each([
  ['an unknown product', 'GET /config/product/@tovra.toaster', { status: 404 }],
  ['the weather at no valid place', 'GET /weather-service/forecast/hourly/north/13.41', { status: 400 }],
])('a request for %s is refused', async (_what, call, refusal) => {
  expect(await app(call)).toMatchObject(refusal);
});

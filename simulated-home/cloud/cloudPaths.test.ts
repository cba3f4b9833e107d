import { afterAll, beforeAll, expect, it } from 'vitest';
import { type CloudCaller, createCaller } from '../testing/createCaller.ts';
import { startTestHome, type TestHome } from '../testing/startTestHome.ts';

let home: TestHome;
let request: CloudCaller; // sends requests of the demo account
beforeAll(async () => {
  home = await startTestHome();
  request = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
});
afterAll(() => home.close());

it('the settings have the rooms, the group and the Wi-Fi of the home', async () => {
  expect(await request('GET /settings')).toMatchObject({
    status: 200,
    body: {
      rooms: [{ name: 'Kitchen' }, { name: 'Living room' }, { name: 'Bedroom' }],
      deviceGroups: [{ name: 'Evening light' }],
      configuration: { ssid: 'Home' },
    },
  });
});

it('the effects include scenes for lamps and for purifiers', async () => {
  const { status, body } = await request('GET /effects');

  expect(status).toBe(200);
  expect(body).toContainEqual(expect.objectContaining({ id: 100, cwww: true })); // for lamps
  expect(body).toContainEqual(expect.objectContaining({ id: 205, air_purifier: true }));
});

it('an unknown device is not found', async () => {
  expect(await request('GET /device/unknown/state')).toMatchObject({ status: 404 });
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

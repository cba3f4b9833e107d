import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { type CloudCaller, createCaller } from '../testing/createCaller.ts';
import { startTestHome, type TestHome } from '../testing/startTestHome.ts';

// Requests of an app to the simulated cloud about the demo account's home. "{Sofa lamp}" stands for the id of this device in the cloud.

/** The mode in which a vacuum cleans unless the app chooses another one. */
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
  it.each([
    [
      'the rooms, the group and the Wi-Fi of the home',
      {
        call: 'GET /settings',
        answer: {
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
        answer: { connected: true, status: 'off', fwversion: 'V1.1.1.105' },
      },
    ],
    [
      'the firmware version and the product of a lamp',
      {
        call: 'GET /device/{Sofa lamp}/info',
        answer: { app_ver: 'V1.1.1.310', product_id: '@tovra.lighting.rgb-cw-ww.e27' },
      },
    ],
    ['the pong of a lamp', { call: 'GET /device/{Sofa lamp}/ping', answer: { type: 'pong' } }],
  ])('%s', async (_what, { call, answer }) => {
    expect(await request(call)).toMatchObject({ status: 200, body: answer });
  });

  it.each([
    [
      'the new state of a lamp that it has switched on',
      {
        call: 'POST /device/{Dining lamp}/state',
        sent: { payload: { status: 'on' } },
        answer: { connected: true, status: 'on' },
      },
    ],
    [
      'the mode in which a vacuum has started to clean',
      {
        call: 'POST /device/{Robot vacuum}/state',
        sent: { payload: { cleaning: 'on', action: 'set' } },
        answer: { workingmode: SMART_CLEANING },
      },
    ],
    [
      'the number of routines on a lamp',
      {
        call: 'POST /device/{Sofa lamp}/command',
        sent: { type: 'routine', action: 'count' },
        answer: { type: 'slot_count', used: 0, max: 12 },
      },
    ],
    [
      'what a lamp answers at one of its own paths',
      {
        call: 'POST /device/{Sofa lamp}/rest/command',
        sent: { path: 'system/info', method: 'GET' },
        answer: { hw_version: '3' },
      },
    ],
    [
      'the new name of a lamp',
      {
        call: 'PUT /device/{Bedside lamp}',
        sent: { name: 'Reading lamp' },
        answer: { name: 'Reading lamp' },
      },
    ],
  ])('%s', async (_what, { call, sent, answer }) => {
    expect(await request(call, sent)).toMatchObject({ status: 200, body: answer });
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

it('a request for an unknown device is refused', async () => {
  expect(await request('GET /device/unknown/state')).toMatchObject({ status: 404 });
});

it('a request that the cloud passes on to a device can’t reach the cloud’s own paths', async () => {
  expect(await request('GET /healthz')).toMatchObject({ status: 200 });

  const answer = await request('POST /device/{Sofa lamp}/rest/command', {
    path: '../../healthz',
    method: 'GET',
  });

  expect(answer).toMatchObject({ status: 404 }); // from the lamp, which has no such path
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

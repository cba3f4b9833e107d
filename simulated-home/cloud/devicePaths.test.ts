/*
 * Sends requests about single devices through the cloud, as an app of the demo account. The helper
 * turns a device's name into its cloud id, and the answer shows either what the cloud knows or
 * what the device replied. All tests share one home, so a change made by one test is still there
 * for the next; a new test should pick a device whose state the others don't rely on.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type CloudCaller, createCaller } from '../testing/createCaller.ts';
import { startTestHome, type TestHome } from '../testing/startTestHome.ts';

// Apps ask the cloud about a device, or let the cloud pass a request on to it.

let home: TestHome;
let app: CloudCaller;
beforeAll(async () => {
  home = await startTestHome();
  app = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
});
afterAll(() => home.close());

/** Sends a request such as "GET /device/{id}/ping" about a device. */
function request(device: string, call: string, body?: object) {
  // The paths need the id that the device has in the cloud, which differs from the local id that
  // the device uses itself.
  const { cloudDeviceId } = home.device(device).record;
  return app(call.replace('{id}', cloudDeviceId), body);
}

it('the cloud knows the state of a lamp', async () => {
  expect(await request('Kitchen lamp', 'GET /device/{id}/state')).toMatchObject({
    status: 200,
    body: { connected: true, status: 'off', fwversion: 'V1.1.1.105' },
  });
});

it('the cloud knows the firmware version and the product of a lamp', async () => {
  expect(await request('Sofa lamp', 'GET /device/{id}/info')).toMatchObject({
    status: 200,
    body: { app_ver: 'V1.1.1.310', product_id: '@tovra.lighting.rgb-cw-ww.e27' },
  });
});

it('a lamp answers a ping', async () => {
  expect(await request('Sofa lamp', 'GET /device/{id}/ping')).toMatchObject({
    status: 200,
    body: { type: 'pong' },
  });
});

it('a lamp that is switched on answers with its new state', async () => {
  const switchOn = { payload: { status: 'on' } };

  expect(await request('Dining lamp', 'POST /device/{id}/state', switchOn)).toMatchObject({
    status: 200,
    body: { connected: true, status: 'on' },
  });
});

it('a lamp answers an invalid value with an error', async () => {
  const invalidState = { payload: { status: 7 } };

  // The status is 200 although the value is refused, because the request did reach the lamp. The
  // refusal is found in the body.
  expect(await request('Kitchen lamp', 'POST /device/{id}/state', invalidState)).toMatchObject({
    status: 200,
    body: { connected: true, error: expect.any(String) },
  });
});

it('a vacuum starts to clean in the smart mode', async () => {
  const SMART = 3;
  // The request names no mode, so the 3 in the answer is the vacuum's own choice.
  const startCleaning = { payload: { cleaning: 'on', action: 'set' } };

  expect(await request('Robot vacuum', 'POST /device/{id}/state', startCleaning)).toMatchObject({
    status: 200,
    body: { workingmode: SMART },
  });
});

it('a lamp answers how many routines it has', async () => {
  const countRoutines = { type: 'routine', action: 'count' };

  // The count of 0 holds only as long as no earlier test in this shared home stores a routine on
  // the sofa lamp.
  expect(await request('Sofa lamp', 'POST /device/{id}/command', countRoutines)).toMatchObject({
    status: 200,
    body: { type: 'slot_count', used: 0, max: 12 },
  });
});

it('a lamp can be renamed', async () => {
  const newName = { name: 'Reading lamp' };

  expect(await request('Bedside lamp', 'PUT /device/{id}', newName)).toMatchObject({
    status: 200,
    body: newName,
  });
});

it('a lamp answers at its own paths', async () => {
  const getInfo = { path: 'system/info', method: 'GET' };

  expect(await request('Sofa lamp', 'POST /device/{id}/rest/command', getInfo)).toMatchObject({
    status: 200,
    body: { hw_version: '3' },
  });
});

it('a request to a lamp can’t reach the cloud’s own paths', async () => {
  // This shows that the path exists in the cloud. Otherwise the 404 below could simply mean that
  // there is no such path anywhere.
  expect(await app('GET /healthz')).toMatchObject({ status: 200 }); // a path of the cloud
  // Resolved against a device's path, the two steps up would lead out of it.
  const getHealth = { path: '../../healthz', method: 'GET' };

  expect(await request('Sofa lamp', 'POST /device/{id}/rest/command', getHealth)).toMatchObject({
    status: 404,
  });
});

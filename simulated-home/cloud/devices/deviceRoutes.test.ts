/*
 * Checks the device requests of the cloud from the app's side: reading and changing single
 * devices, requests for several devices at once, devices that are offline, ownership, and the
 * cleaning history. Requests go through a logged-in caller, while the home object gives direct
 * access to the devices, to unplug them, change them or see what really arrived. Two ids are in
 * play: requests address a device by its cloud id, and a registration names its local id.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { type CloudCaller, createCaller } from '../../testing/createCaller.ts';
import { type SimulatedHome, startSimulatedHome } from '../../testing/startSimulatedHome.ts';

// Requests to the simulated cloud that concern devices. `demo` sends them like an app of the demo account.

/** A command, as devices understand it. */
const switchOn = { type: 'request', status: 'on' };

let home: SimulatedHome;
let demo: CloudCaller;
// Tests rename, unplug and register devices, so each one starts with a home of its own.
beforeEach(async () => {
  home = await startSimulatedHome();
  demo = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
});
afterEach(() => home.close());

/** Returns the id that a device has in the cloud. */
const idOf = (name: string) => home.device(name).record.cloudDeviceId;

it('apps can read the state of a lamp, which includes its firmware version', async () => {
  expect(await demo(`GET /device/${idOf('Kitchen lamp')}/state`)).toMatchObject({
    status: 200,
    body: { connected: true, status: 'off', fwversion: 'V1.1.1.105' },
  });
});

it('apps can ask a lamp for its firmware version and its product', async () => {
  expect(await demo(`GET /device/${idOf('Sofa lamp')}/info`)).toMatchObject({
    status: 200,
    body: { app_ver: 'V1.1.1.310', product_id: '@tovra.lighting.rgb-cw-ww.e27' },
  });
});

it('apps can rename a lamp', async () => {
  expect(await demo(`PUT /device/${idOf('Bedside lamp')}`, { name: 'Reading lamp' })).toMatchObject({
    status: 200,
    body: { name: 'Reading lamp' },
  });
});

it('apps learn that a lamp refuses an invalid value', async () => {
  const payload = { status: 7 };

  const answer = await demo(`POST /device/${idOf('Kitchen lamp')}/state`, { payload });

  // The lamp's own error text reaches the app in an answer with status 200. The lamp still counts
  // as connected.
  expect(answer).toMatchObject({
    status: 200,
    body: { connected: true, error: 'Invalid value for status' },
  });
});

it('apps can start the vacuum, which answers with its mode', async () => {
  const payload = { cleaning: 'on', action: 'set' };

  expect(await demo(`POST /device/${idOf('Robot vacuum')}/state`, { payload })).toMatchObject({
    status: 200,
    body: { workingmode: 3 }, // the smart mode
  });
});

it('a request for an unknown device is refused', async () => {
  expect(await demo('GET /device/unknown/state')).toMatchObject({ status: 404 });
});

it('a request to a lamp can’t reach the cloud’s own paths', async () => {
  // Proves that the path exists, so the 404 below comes from the device route.
  expect(await demo('GET /healthz')).toMatchObject({ status: 200 }); // a path of the cloud
  const getHealth = { path: '../../healthz', method: 'GET' };

  const answer = await demo(`POST /device/${idOf('Sofa lamp')}/rest/command`, getHealth);

  expect(answer).toMatchObject({ status: 404 });
});

describe('a request for several devices', () => {
  it('changes the other devices if one is missing', async () => {
    const state = { status: 'on' };

    // The missing device stands first. If it ended the whole request, neither lamp would be
    // switched on.
    const { status } = await demo('POST /device/group/state', [
      { id: 'gone', state },
      { id: idOf('Dining lamp'), state },
      { id: idOf('Bedside lamp'), state },
    ]);

    expect(status).toBe(200);
    // Read from the lamp itself, as the status 200 alone doesn't show that the change has arrived.
    expect(home.device('Dining lamp').state.status).toBe('on');
    expect(home.device('Bedside lamp').state.status).toBe('on');
  });

  it('returns the routines of devices that can be reached', async () => {
    const listRoutines = { type: 'routine', action: 'list' };
    await home.device('Dining lamp').unplug();

    const { body } = await demo('POST /device/batch/command', [
      { id: idOf('Dining lamp'), firstCommand: listRoutines },
      { id: idOf('Sofa lamp'), firstCommand: listRoutines },
    ]);

    // The answers keep the order of the request, and the unplugged lamp gets a message in its
    // place instead of failing the request.
    expect(body).toMatchObject({
      firstCommandResponse: [
        { deviceId: idOf('Dining lamp'), msg: 'device is probably offline' },
        { deviceId: idOf('Sofa lamp'), routines: expect.any(Array) },
      ],
    });
    // A partial match ignores extra properties, so the absence of routines needs a check of its
    // own.
    expect(body).not.toHaveProperty('firstCommandResponse.0.routines');
  });

  it('runs the second command after the first', async () => {
    // A routine that ended by itself might be over before the state is checked. This one keeps
    // running, so its scene stays active.
    const endlessPause = 'p 1000;l 0;'; // waits for a second, and starts again
    const store = { type: 'routine', action: 'put', id: '0', scene: '100', commands: endlessPause };
    const start = { type: 'routine', action: 'start', id: '0' };

    // The second command starts the slot that the first one fills, so it depends on the order.
    await demo('POST /device/group/command', [
      { id: idOf('Sofa lamp'), firstCommand: store, secondCommand: start },
    ]);

    expect(home.device('Sofa lamp').state).toMatchObject({ active_scene: '100' });
  });

  it('returns the addresses of devices that answer', async () => {
    const { deviceId, address } = home.device('Sofa lamp');

    const { body } = await demo('POST /device/info/devices', { deviceIds: ['gone', idOf('Sofa lamp')] });

    // The array must have exactly one entry, which shows that the unknown id is left out. The
    // request uses the cloud id, but the answer contains the device's own id.
    expect(body).toMatchObject([{ device_id: deviceId, local: { ip_address: address } }]);
  });
});

describe('a disconnected device', () => {
  // The arrow function returns the result of unplug, so Vitest waits for it before the test
  // starts.
  beforeEach(() => home.device('Shelf strip').unplug());

  it('is reported as disconnected, with its last state', async () => {
    expect(await demo(`GET /device/${idOf('Shelf strip')}/state`)).toMatchObject({
      status: 200,
      body: { connected: false, status: 'off' },
    });
  });

  it('is reported as offline to apps that send it a command', async () => {
    // Apps get this as a normal answer with status 200, and have to look at the body to notice
    // that nothing was switched.
    const offline = { status: 200, body: { msg: 'device is probably offline', connected: false } };
    const id = idOf('Shelf strip');

    expect(await demo(`POST /device/${id}/state`, { payload: { status: 'on' } })).toMatchObject(offline);
    expect(await demo(`POST /device/${id}/command`, switchOn)).toMatchObject(offline);
  });

  it('refuses commands that were on their way when it was unplugged', async () => {
    // This calls the device link directly, without the route, which would turn the rejection into
    // an offline message.
    await expect(home.device('Shelf strip').command(switchOn)).rejects.toThrow('not connected');
  });

  it('causes a timeout for requests that only the device can answer', async () => {
    const id = idOf('Shelf strip');

    // Unlike state and command requests, these have no offline message to fall back on, so the app
    // sees a gateway timeout.
    expect(await demo(`GET /device/${id}/ping`)).toMatchObject({ status: 504 });
    // This one is passed on to a path of the device itself.
    expect(await demo(`POST /device/${id}/rest/command`, { path: 'system/info' })).toMatchObject({
      status: 504,
    });
  });
});

// A device's access token proves that the caller has set the device up.
describe('a device that is set up again', () => {
  /** Adds the Vanteri shield to the caller's account, as an app does after a setup. */
  const register = (caller: CloudCaller, accessToken: string) => {
    // The local id is the same for every caller. Only the access token decides whether the
    // registration leads to the real device.
    const { localDeviceId, productId } = home.device('Vanteri shield').record;
    const device = { name: 'Shield', deviceId: localDeviceId, productId, capabilities: [] };
    return caller('POST /device', { ...device, accessToken });
  };

  it('keeps its id in the same account', async () => {
    const { accessToken } = home.device('Vanteri shield').record;

    // Registering again with the right token yields the id that the demo account already uses, not
    // a second one.
    expect(await register(demo, accessToken)).toMatchObject({ body: { id: idOf('Vanteri shield') } });
  });

  it('can’t be controlled by another account with a guessed token', async () => {
    const stranger = await createCaller(home.cloud).register('stranger@tovra.example');

    const { id } = (await register(stranger, 'guessed')).body as { id: string };

    expect(id).not.toBe(idOf('Vanteri shield')); // the cloud accepts the registration, but as a separate device
    expect(await stranger(`POST /device/${id}/command`, switchOn)).toMatchObject({ status: 403 });
  });

  it('can be controlled by another account with its access token, even after a wrong guess', async () => {
    const stranger = await createCaller(home.cloud).register('stranger@tovra.example');
    // The wrong guess leaves a separate registration of the same device in this account. It must
    // not get in the way of the valid one that follows.
    await register(stranger, 'guessed');

    const { accessToken } = home.device('Vanteri shield').record;
    const { id } = (await register(stranger, accessToken)).body as { id: string };

    // The new status in the answer shows that the command got through to the device.
    expect(await stranger(`POST /device/${id}/command`, switchOn)).toMatchObject({ body: { status: 'on' } });
  });
});

it('a device can’t be controlled by another account that only knows its id', async () => {
  const stranger = await createCaller(home.cloud).register('stranger@tovra.example');

  // This account has registered nothing, so knowing the cloud id gives it no access.
  const answer = await stranger(`POST /device/${idOf('Vanteri shield')}/command`, switchOn);

  expect(answer).toMatchObject({ status: 403 });
});

it('a device that is added to the household also appears in the demo account', async () => {
  const facts = { productId: '@tovra.drinu', hardwareRevision: '3', firmwareVersion: 'V1.0.0.1' };

  const { record } = await home.addDevice({ name: 'Fountain', ...facts });

  const { devices } = (await demo('GET /settings')).body as { devices: object[] };
  // New devices are appended, so the fountain is the last one. The comparison is exact: it isn't
  // an air purifier, so its entry has no filter details on top of the record.
  expect(devices.at(-1)).toEqual(record);
  // The pong shows that the device is not just listed, but also linked to the cloud.
  expect(await demo(`GET /device/${record.cloudDeviceId}/ping`)).toMatchObject({ body: { type: 'pong' } });
});

describe('the cleaning history of the vacuum', () => {
  let path: string;
  beforeEach(() => {
    path = `/device/history/${idOf('Robot vacuum')}`;
    // The order matters for the tests below: the run of 10 minutes is the older one.
    cleanFor(10);
    cleanFor(20);
  });

  function cleanFor(minutes: number) {
    home.device('Robot vacuum').change({ cleaning: 'on' });
    // The home's clock is moved instead of waiting, so 10 minutes pass at once as 600,000 ms
    // between start and stop.
    home.clock.advance(minutes * 60_000);
    home.device('Robot vacuum').change({ cleaning: 'off' });
  }

  it('starts with the latest run', async () => {
    const runsByDay = (await demo(`GET ${path}`)).body as Record<string, object[]>;

    // The vacuum cleans 0.9 m² a minute.
    expect(Object.values(runsByDay).flat()).toMatchObject([
      { cleanedFor: 20, areaCleaned: 18 },
      { cleanedFor: 10, areaCleaned: 9 },
    ]);
  });

  it('can be cleared', async () => {
    await demo(`DELETE ${path}`);

    // Clearing removes the days themselves, so no empty lists remain.
    expect((await demo(`GET ${path}`)).body).toEqual({});
  });
});

import { randomBytes } from 'node:crypto';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { announceDevice, connectAsLamp, startDeviceServer } from './testing/networkPeers';
import { type AppAtHome, startAppAtHome } from './testing/startAppAtHome';

let home: TestHome;
let app: AppAtHome;
/** An address that no device uses. */
let newAddress: string;

beforeAll(async () => {
  home = await startTestHome();
  newAddress = home.device('Kitchen lamp').address.replace(/\d+$/, '66');
  // The app doesn't check its links in these tests.
  app = await startAppAtHome(home, { times: { linkCheck: 600_000 } });
});
afterAll(async () => {
  await app.close();
  await home.close();
});

const untilLinkedTo = (lamp: SimulatedDevice, ipAddress: string) =>
  vi.waitFor(() =>
    expect(app.connectionOf(lamp.deviceId)).toMatchObject({ type: 'local', status: 'connected', ipAddress }),
  );

describe('somebody who claims to be a lamp, but doesn’t have its key', () => {
  let lamp: SimulatedDevice;
  let stranger: Awaited<ReturnType<typeof connectAsLamp>>;

  beforeEach(async () => {
    lamp = home.device('Kitchen lamp');
    await untilLinkedTo(lamp, lamp.address);
  });
  afterEach(() => stranger.closed);

  const connectStranger = async () => {
    const aesKey = randomBytes(16).toString('hex');
    stranger = await connectAsLamp(app, { from: newAddress, lamp, aesKey, firmwareVersion: 'V9.9.9.999' });
  };

  it('is disconnected, while the lamp’s own link remains', async () => {
    const link = app.connectionOf(lamp.deviceId);

    await connectStranger();
    await stranger.closed;

    expect(app.connectionOf(lamp.deviceId)).toBe(link);
  });

  it('can’t change what the app shows', async () => {
    const { firmwareVersion } = app.store.getState().devices[lamp.deviceId]!;
    await app.send(lamp, { brightness: { percentage: 64 } });

    await connectStranger();
    const lying = setInterval(
      () => stranger.sendPlain({ type: 'status', status: 'on', brightness: { percentage: 1 } }),
      200,
    );
    await stranger.closed;
    clearInterval(lying);

    expect(app.stateOf(lamp.deviceId)).toMatchObject({ brightness: { percentage: 64 } });
    expect(app.store.getState().devices[lamp.deviceId]).toMatchObject({ firmwareVersion });
  });

  it('can’t keep commands from the lamp', async () => {
    await connectStranger();

    await app.send(lamp, { brightness: { percentage: 47 } });

    await vi.waitFor(() => expect(lamp.state.brightness).toEqual({ percentage: 47 }));
  });
});

describe('a lamp that connects from a new address, although its old link looks alive', () => {
  let lamp: SimulatedDevice;

  beforeEach(async () => {
    lamp = home.device('Kitchen lamp');
    await untilLinkedTo(lamp, lamp.address);
    lamp.atHome.faults.freeze();
  });
  afterEach(() => lamp.atHome.faults.thaw());

  it.each([
    ['answers at once', { delay: 0 }],
    ['takes a while to answer', { delay: 1500 }],
  ])('is accepted if it %s', async (_, { delay }) => {
    const { aesKey } = lamp.record;
    await connectAsLamp(app, { from: newAddress, lamp, aesKey, firmwareVersion: 'V9.9.9.999', delay });

    await untilLinkedTo(lamp, newAddress);
    expect(app.store.getState().devices[lamp.deviceId]).toMatchObject({ firmwareVersion: 'V9.9.9.999' });
  });
});

describe('if somebody announces a lamp at a new address', () => {
  let lamp: SimulatedDevice;
  let oldAddress: string;

  beforeEach(async () => {
    lamp = home.device('Dining lamp');
    oldAddress = lamp.address;
    // Runs after the test's own servers have ended, so that the lamp can use its address again.
    onTestFinished(async () => {
      lamp.address = oldAddress;
      await lamp.atHome.plugIn();
    });
    await app.untilRoute(lamp, 'local');
    await lamp.atHome.unplug();
    await app.connectionOf(lamp.deviceId)?.client?.ping();
    await app.untilRoute(lamp, 'cloud');
    const lastAddress = { localDeviceId: lamp.deviceId, connectionIP: oldAddress };
    app.store.dispatch(app.clientActions.setClientIP(lastAddress));
  });

  it('the app sends the lamp’s token only to the old one, where the lamp still answers', async () => {
    await startDeviceServer(oldAddress, lamp.deviceId);
    const tokensOfStranger = await startDeviceServer(newAddress, lamp.deviceId);

    announceDevice(lamp, newAddress);

    await untilLinkedTo(lamp, oldAddress);
    expect(tokensOfStranger).toEqual([]);
  });

  it('the app connects there if the cloud confirms it', async () => {
    lamp.address = newAddress; // the lamp reports this to the cloud
    await startDeviceServer(newAddress, lamp.deviceId);

    announceDevice(lamp, newAddress);

    await untilLinkedTo(lamp, newAddress);
  });

  it('the app connects there if the cloud confirms it, although another device answers at the old one', async () => {
    lamp.address = newAddress;
    await startDeviceServer(oldAddress, 'another-device', 401);
    await startDeviceServer(newAddress, lamp.deviceId);

    announceDevice(lamp, newAddress);

    await untilLinkedTo(lamp, newAddress);
  });
});

it('a login sends no token to somebody who announces all devices at another address', async () => {
  const newerDevices = home.devices.filter(({ record }) => record.hardwareRevision !== '1');
  app.logOut();
  // No lamp has ever been at this address. The app may send requests to a lamp's last address.
  const strangersAddress = newAddress.replace(/\d+$/, '67');
  const tokens = await startDeviceServer(strangersAddress, newerDevices[0]!.deviceId);
  for (const device of newerDevices) announceDevice(device, strangersAddress);

  await app.logIn(home.cloud.demoAccount);

  for (const device of newerDevices) await untilLinkedTo(device, device.address);
  expect(tokens).toEqual([]);
});

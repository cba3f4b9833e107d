import { randomBytes } from 'node:crypto';
import { beforeAll, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { clientActions } from '#/communication/clientSlice';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { announceDevice, connectAsLamp, startDeviceServer } from './testing/networkPeers';
import {
  cloud,
  home,
  noLinkChecks,
  type Phone,
  startHome,
  startPhoneWithDevices,
} from './testing/phonesAtHome';

/* Anyone on the Wi-Fi can claim to be one of the lamps. */

let app: Phone;
/** An address that no device has used yet. The app may remember the addresses of earlier tests. */
let newAddress: string;
let lastHostNumber = 65;

beforeAll(startHome);
beforeAll(async () => {
  app = await startPhoneWithDevices(noLinkChecks);
});
beforeEach(() => {
  newAddress = `${home.subnet}.${++lastHostNumber}`;
});

const getFirmwareVersion = ({ deviceId }: SimulatedDevice) =>
  app.getState().devices[deviceId]!.firmwareVersion;

// Lamps of the first generation connect to the app, and have to prove that they know their key.
describe('a stranger who connects as a lamp, but doesn’t have its key', () => {
  let lamp: SimulatedDevice;

  beforeEach(async () => {
    lamp = home.device('Kitchen lamp');
    await app.untilLinkedTo(lamp);
  });

  it('is disconnected, while the lamp’s own link remains', async () => {
    const link = app.connectionOf(lamp.deviceId);

    const stranger = await connectStranger();
    await stranger.untilDisconnected();

    expect(app.connectionOf(lamp.deviceId)).toBe(link);
  });

  it('can’t change what the app shows', async () => {
    const firmwareVersion = getFirmwareVersion(lamp);
    await app.send(lamp, { brightness: { percentage: 64 } });

    const stranger = await connectStranger();
    const lie = { type: 'status', status: 'on', brightness: { percentage: 1 } };
    const lying = setInterval(() => stranger.sendPlain(lie), 200);
    await stranger.untilDisconnected();
    clearInterval(lying);

    expect(app.stateOf(lamp.deviceId)).toMatchObject({ brightness: { percentage: 64 } });
    expect(getFirmwareVersion(lamp)).toBe(firmwareVersion);
  });

  it('can’t keep commands from the lamp', async () => {
    await connectStranger();

    await app.send(lamp, { brightness: { percentage: 47 } });

    await vi.waitFor(() => expect(lamp.state.brightness).toEqual({ percentage: 47 }));
  });

  /** Connects the stranger. The test fails if the app never disconnects them. */
  async function connectStranger() {
    const wrongKey = randomBytes(16).toString('hex');
    const { closed, sendPlain } = await connectAsLamp(app, {
      from: newAddress,
      lamp,
      aesKey: wrongKey,
      firmwareVersion: 'V9.9.9.999',
    });
    const untilDisconnected = () => closed;
    onTestFinished(untilDisconnected);
    return { sendPlain, untilDisconnected };
  }
});

it.each([
  ['at once', { delay: 0 }],
  ['slowly', { delay: 1500 }], // the app usually waits one second for an answer
])(
  'a lamp that connects from a new address, and answers %s, replaces its frozen link',
  async (_, { delay }) => {
    const lamp = home.device('Kitchen lamp');
    await app.untilLinkedTo(lamp);
    lamp.atHome.faults.freeze(); // the old link still looks alive
    onTestFinished(() => lamp.atHome.faults.thaw());

    const { aesKey } = lamp.record; // only the true lamp has this key
    await connectAsLamp(app, { from: newAddress, lamp, aesKey, firmwareVersion: 'V2.2.2.222', delay });

    await app.untilLinkedTo(lamp, newAddress);
    expect(getFirmwareVersion(lamp)).toBe('V2.2.2.222');
  },
);

// Newer lamps announce their address, and the app then sends their token there.
describe('if a lamp that the app has lost is announced at a new address', () => {
  let lamp: SimulatedDevice;
  let oldAddress: string;

  beforeEach(async () => {
    lamp = home.device('Dining lamp');
    oldAddress = lamp.address;
    await loseLamp();
  });

  it('the app sends no token there while the lamp still answers at its old one', async () => {
    await answerAsLampAt(oldAddress);
    const stranger = await answerAsLampAt(newAddress);

    announceDevice(lamp, newAddress);

    await app.untilLinkedTo(lamp, oldAddress);
    expect(stranger.receivedTokens).toEqual([]);
  });

  it('the app connects there if the cloud confirms the address', async () => {
    await moveLampToNewAddress();

    announceDevice(lamp, newAddress);

    await app.untilLinkedTo(lamp, newAddress);
  });

  it('the app connects there even if another device has taken the old one', async () => {
    await moveLampToNewAddress();
    await startDeviceServer({ address: oldAddress, deviceId: 'another-device', refusesTokens: true });

    announceDevice(lamp, newAddress);

    await app.untilLinkedTo(lamp, newAddress);
  });

  /** Starts a server that claims to be the lamp, and accepts any token. It ends with the test. */
  const answerAsLampAt = (address: string) => startDeviceServer({ address, deviceId: lamp.deviceId });

  async function moveLampToNewAddress(): Promise<void> {
    lamp.address = newAddress; // the cloud now reports this address
    await answerAsLampAt(newAddress);
  }

  /** Unplugs the lamp until the end of the test. The app searches for it, first at its old address. */
  async function loseLamp(): Promise<void> {
    onTestFinished(async () => {
      lamp.address = oldAddress;
      await lamp.atHome.plugIn();
    });
    await app.untilRoute(lamp, 'local');
    await app.cutOffAtHome(lamp);
    const lastAddress = { localDeviceId: lamp.deviceId, connectionIP: oldAddress };
    app.dispatch(clientActions.setClientIP(lastAddress));
  }
});

it('during a login, no token is sent to a stranger who announces all devices', async () => {
  const newerDevices = home.devices.filter(({ hardwareRevision }) => hardwareRevision > 1);
  app.logOut();
  const stranger = await startDeviceServer({ address: newAddress, deviceId: newerDevices[0]!.deviceId });
  for (const device of newerDevices) announceDevice(device, newAddress);

  await app.logIn(cloud.demoAccount);

  for (const device of newerDevices) await app.untilLinkedTo(device, device.address);
  expect(stranger.receivedTokens).toEqual([]);
});

import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import {
  bluetoothLamp,
  firstGenerationLamp,
  startTestSetUp,
  type TestSetUp,
  wifiLamp,
} from './testing/startTestSetUp';

/*
 * A new lamp gets the password of the home network, and then needs a while to connect there. The app completes the setup
 * even if it restarts in the meantime.
 */

let setUp: TestSetUp;
beforeEach(async () => {
  setUp = await startTestSetUp();
});
afterEach(() => setUp.close());

/** A new lamp turns off its own Wi-Fi as soon as it has the home network's password. */
const hasHomePassword = ({ setUp: ownWifi }: SimulatedDevice) => !ownWifi.isOpen;

async function sendHomePassword(lamp: SimulatedDevice): Promise<void> {
  await setUp.enterHomeNetwork();
  await vi.waitFor(() => expect(hasHomePassword(lamp)).toBe(true));
}

it.each([
  ['of the first generation', firstGenerationLamp],
  ['with its own Wi-Fi', wifiLamp],
  ['with Bluetooth', bluetoothLamp],
])('a new lamp %s is set up even if the app restarts', async (_, kind) => {
  const lamp = await setUp.findNewLamp(kind);
  await sendHomePassword(lamp);

  await setUp.restartApp();

  await setUp.untilSetUp(lamp);
});

it.each([
  ['with its own Wi-Fi', { name: 'Dining lamp', hasBluetooth: false }],
  ['with Bluetooth', { name: 'Sofa lamp', hasBluetooth: true }],
])('a reset lamp %s is set up even if the app restarts', async (_, { name, hasBluetooth }) => {
  const lamp = await setUp.findResetLamp(name, { hasBluetooth });
  await sendHomePassword(lamp);

  await setUp.restartApp();

  await setUp.untilSetUp(lamp);
});

// Each setup gives the lamp a new access token. Here, the cloud still has the old one when the app restarts.
it('the new access token of a reset lamp isn’t replaced by the old one', async () => {
  const lamp = await setUp.findResetLamp('Dining lamp', { hasBluetooth: false });
  await sendHomePassword(lamp);
  setUp.home.cloud.faults.freeze();

  const { store } = await setUp.restartApp();
  await vi.waitFor(() =>
    expect(store.getState().devices[lamp.deviceId]).toMatchObject({ onboardingComplete: true }),
  );
  setUp.home.cloud.faults.thaw();

  await setUp.untilSetUp(lamp);
  expect(store.getState().devices[lamp.deviceId]!.accessToken).toBe(lamp.record.accessToken);
});

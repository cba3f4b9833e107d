import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { HOME_PASSWORD } from '../../simulated-home/wireless/wifiNetworks';
import type { TestApp } from './testing/startTestApp';
import {
  firstGeneration,
  overBluetooth,
  overOwnWifi,
  startTestSetUp,
  type TestSetUp,
} from './testing/startTestSetUp';

/*
 * The phone sends a lamp the password of the home network over Bluetooth, or in the lamp's own Wi-Fi. The lamp then needs a
 * while to connect to the home network. Its setup is completed even if the user closes the app or the setup in the
 * meantime.
 */

let setUp: TestSetUp;
beforeEach(async () => {
  setUp = await startTestSetUp();
});
afterEach(() => setUp.close());

it.each([
  ['a new lamp of the first generation', () => setUp.findNewLamp(firstGeneration)],
  ['a new lamp with its own Wi-Fi', () => setUp.findNewLamp(overOwnWifi)],
  ['a new lamp with Bluetooth', () => setUp.findNewLamp(overBluetooth)],
  ['a reset lamp with its own Wi-Fi', () => setUp.findResetLamp('Dining lamp', { hasBluetooth: false })],
  ['a reset lamp with Bluetooth', () => setUp.findResetLamp('Sofa lamp', { hasBluetooth: true })],
])('%s is set up even if the app restarts while the lamp connects', async (_, findLamp) => {
  const lamp = await findLamp();
  await setUp.enterHomeNetwork();
  await untilConnecting(lamp);

  const restartedApp = await setUp.restartApp();

  await expectComplete(lamp, restartedApp);
});

// Each setup gives the lamp a new access token. After the restart, the app reads the old token from the cloud, which must
// not replace the new one.
it('the app keeps the new access token of a reset lamp if the app restarts before the cloud has that token', async () => {
  const lamp = await setUp.findResetLamp('Dining lamp', { hasBluetooth: false });
  await setUp.enterHomeNetwork();
  await untilConnecting(lamp);
  setUp.home.cloud.faults.freeze(); // the cloud doesn't respond any more

  const restartedApp = await setUp.restartApp();
  await vi.waitFor(() =>
    expect(restartedApp.store.getState().devices[lamp.deviceId]).toMatchObject({ onboardingComplete: true }),
  );
  setUp.home.cloud.faults.thaw();

  await expectComplete(lamp, restartedApp);
});

it.each([
  ['a new lamp of the first generation', firstGeneration],
  ['a new lamp with its own Wi-Fi', overOwnWifi],
])('%s is set up even if the phone is slow to leave the lamp’s Wi-Fi', async (_, way) => {
  const { phone } = setUp.app;
  phone.setNetwork({ returnsHome: false }); // it stays in the lamp's Wi-Fi
  setUp.onboardingTimeouts.networkChange = 1_000; // how long the app waits for the phone's return
  const lamp = await setUp.findNewLamp(way);
  await setUp.enterHomeNetwork();
  await setUp.untilStep('stuck in the device’s Wi-Fi');

  setUp.leave(); // closes the setup
  phone.setNetwork({ wifiName: 'Home' }); // it returns at last

  await expectComplete(lamp);
});

it.each([
  ['of the first generation', firstGeneration],
  ['with its own Wi-Fi', overOwnWifi],
  ['with Bluetooth', overBluetooth],
])('a slow lamp %s is set up even if the user sets up another lamp in the meantime', async (_, way) => {
  const slowLamp = await setUp.findNewLamp(way);
  letLampsJoinHomeAfter(15_000); // longer than the setup waits
  await setUp.enterNetworkUntilTimeout('Home', HOME_PASSWORD);
  setUp.leave();

  const otherLamp = await setUp.findNewLamp(way);
  letLampsJoinHomeAfter(1_000); // doesn't affect the slow lamp, which is already joining
  await setUp.finish();
  setUp.leave();

  await expectComplete(slowLamp);
  await expectComplete(otherLamp);
});

/** Waits until the lamp closes its own Wi-Fi, because it has received the home network's password and connects there. */
async function untilConnecting(lamp: SimulatedDevice): Promise<void> {
  await vi.waitFor(() => expect(lamp.setUp.isOpen).toBe(false));
}

/** Sets how long the next lamps take to join the home network, in milliseconds. */
function letLampsJoinHomeAfter(joining: number): void {
  setUp.home.wifiNetworks.add({ ssid: 'Home', password: HOME_PASSWORD, level: -48, joining });
}

/** Expects the lamp to be connected at home, and both the app and the cloud to have its current access token. */
async function expectComplete(lamp: SimulatedDevice, app: TestApp = setUp.app): Promise<void> {
  const { deviceId } = lamp;
  await vi.waitFor(() =>
    expect(app.connectionOf(deviceId)).toMatchObject({ type: 'local', status: 'connected' }),
  );
  const { accessToken } = lamp.record;
  await vi.waitFor(() =>
    expect(app.store.getState().devices[deviceId]).toMatchObject({ accessToken, onboardingComplete: true }),
  );
  // The cloud has the token once, in the home's settings and in its own list of devices.
  await vi.waitFor(() => {
    const { data, storedAccount } = setUp.home.cloud;
    const stored = storedAccount.settings.devices.filter(({ localDeviceId }) => localDeviceId === deviceId);
    const registered = data.value.devices.filter((device) => device.deviceId === deviceId);
    expect(stored).toEqual([expect.objectContaining({ accessToken })]);
    expect(registered).toEqual([expect.objectContaining({ accessToken })]);
  });
}

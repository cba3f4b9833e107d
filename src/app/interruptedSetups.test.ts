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

let setUp: TestSetUp;
beforeEach(async () => {
  setUp = await startTestSetUp();
});
afterEach(() => setUp.close());

it.each([
  ['of the first generation', firstGeneration],
  ['over its own Wi-Fi', overOwnWifi],
  ['over Bluetooth', overBluetooth],
])('sets up a new lamp %s although the app is closed while the lamp connects', async (_, way) => {
  const lamp = await setUp.findNewLamp(way);
  await setUp.enterHomeNetwork();
  await untilConnecting(lamp);

  const restartedApp = await setUp.restartApp();

  await expectComplete(lamp, restartedApp);
});

it.each([
  ['over its own Wi-Fi', { name: 'Dining lamp', hasBluetooth: false }],
  ['over Bluetooth', { name: 'Sofa lamp', hasBluetooth: true }],
])(
  'sets up a reset lamp %s although the app is closed while the lamp connects',
  async (_, { name, ...way }) => {
    const lamp = await setUp.findResetLamp(name, way);
    await setUp.enterHomeNetwork();
    await untilConnecting(lamp);

    const restartedApp = await setUp.restartApp();

    await expectComplete(lamp, restartedApp);
  },
);

it('keeps the new key of a reset lamp if the app restarts before the cloud has that key', async () => {
  const lamp = await setUp.findResetLamp('Dining lamp', { hasBluetooth: false });
  await setUp.enterHomeNetwork();
  await untilConnecting(lamp);
  setUp.home.cloud.faults.freeze();

  const restartedApp = await setUp.restartApp();
  await vi.waitFor(() =>
    expect(restartedApp.store.getState().devices[lamp.deviceId]).toMatchObject({ onboardingComplete: true }),
  );
  setUp.home.cloud.faults.thaw();

  await expectComplete(lamp, restartedApp);
});

it.each([
  ['of the first generation', firstGeneration],
  ['with its own Wi-Fi', overOwnWifi],
])('sets up a lamp %s although the user leaves while the phone is still on that Wi-Fi', async (_, way) => {
  const { phone } = setUp.app;
  setUp.onboardingTimeouts.networkChange = 1_000;
  phone.setNetwork({ returnsHome: false });
  const lamp = await setUp.findNewLamp(way);
  await setUp.enterHomeNetwork();
  await setUp.untilStep('WIFI_RECONNECT_TIMEOUT');

  setUp.leave();
  phone.setNetwork({ wifiName: 'Home' });

  await expectComplete(lamp);
});

it.each([
  ['of the first generation', firstGeneration],
  ['over its own Wi-Fi', overOwnWifi],
  ['over Bluetooth', overBluetooth],
])('sets up a slow lamp %s although the user sets up another one in the meantime', async (_, way) => {
  const { deviceWait } = setUp.onboardingTimeouts;
  setUp.onboardingTimeouts.deviceWait = 1_000;
  setHomeNetwork({ joining: 15_000 });
  const slowLamp = await setUp.findNewLamp(way);
  await setUp.enterHomeNetwork();
  await setUp.untilStep('ERROR_DEVICE_CONNECTION');
  setUp.leave();

  setUp.onboardingTimeouts.deviceWait = deviceWait;
  setHomeNetwork({ joining: 1_000 });
  const otherLamp = await setUp.findNewLamp(way);
  await setUp.enterHomeNetwork();
  await setUp.untilStep('FINISHED');
  setUp.leave();

  await expectComplete(slowLamp);
  await expectComplete(otherLamp);
});

/** Waits until the lamp has received the home network's password, and tries to connect. */
const untilConnecting = (lamp: SimulatedDevice) => vi.waitFor(() => expect(lamp.setUp.isOpen).toBe(false));

/** Sets how long new lamps take to join the home network, in milliseconds. */
const setHomeNetwork = ({ joining }: { joining: number }) =>
  setUp.home.wifiNetworks.add({ ssid: 'Home', password: HOME_PASSWORD, level: -48, joining });

/** Expects the lamp to be connected at home, and both the app and the cloud to have its current token. */
async function expectComplete(lamp: SimulatedDevice, app: TestApp = setUp.app): Promise<void> {
  const { deviceId } = lamp;
  await vi.waitFor(() =>
    expect(app.connectionOf(deviceId)).toMatchObject({ type: 'local', status: 'connected' }),
  );
  const { accessToken } = lamp.record;
  await vi.waitFor(() =>
    expect(app.store.getState().devices[deviceId]).toMatchObject({ accessToken, onboardingComplete: true }),
  );
  await vi.waitFor(() => {
    const { data, storedAccount } = setUp.home.cloud;
    const stored = storedAccount.settings.devices.filter(({ localDeviceId }) => localDeviceId === deviceId);
    const registered = data.value.devices.filter((device) => device.deviceId === deviceId);
    expect(stored).toEqual([expect.objectContaining({ accessToken })]);
    expect(registered).toEqual([expect.objectContaining({ accessToken })]);
  });
}

import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { HOME_PASSWORD } from '../../simulated-home/wireless/wifiNetworks';
import { startTestApp, type TestApp } from './testing/startTestApp';
import { startTestSetUp, type TestSetUp } from './testing/startTestSetUp';

let folder = '';
let setUp: TestSetUp;
let next: TestApp | undefined;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'phone-'));
  setUp = await startTestSetUp({ folder });
});
afterEach(async () => {
  await next?.close();
  next = undefined;
  await setUp.home.close();
  // Retries, because the phone may still be writing a file.
  await rm(folder, { recursive: true, force: true, maxRetries: 5 });
});

/** Closes the app and opens it again. */
async function restartApp(): Promise<TestApp> {
  await setUp.app.close();
  const { cloud, controlUrl } = setUp.home;
  next = await startTestApp({ cloudUrl: cloud.url, homeUrl: controlUrl, folder });
  next.connectDevices();
  return next;
}

/**
 * Returns the lamp's access tokens from the account's settings and from its registered devices. Each should have one.
 */
function keysInCloud({ deviceId }: SimulatedDevice) {
  const { accounts, devices } = setUp.home.cloud.data.value;
  const inSettings = accounts[0]!.settings.devices.filter(({ localDeviceId }) => localDeviceId === deviceId);
  const registered = devices.filter((device) => device.deviceId === deviceId);
  return [...inSettings, ...registered].map(({ accessToken }) => accessToken);
}

/** Expects the lamp to be connected at home, and the app and the cloud to have its current key. */
async function expectHome(
  lamp: SimulatedDevice,
  { connectionOf, store }: TestApp = setUp.app,
): Promise<void> {
  await vi.waitFor(
    () => expect(connectionOf(lamp.deviceId)).toMatchObject({ type: 'local', status: 'connected' }),
    30_000,
  );
  const { accessToken } = lamp.record;
  await vi.waitFor(() =>
    expect(store.getState().devices[lamp.deviceId]).toMatchObject({ accessToken, onboardingComplete: true }),
  );
  await vi.waitFor(() => expect(keysInCloud(lamp)).toEqual([accessToken, accessToken]));
}

it.each([
  ['of the first generation', 'new', '1', false],
  ['over its own Wi-Fi', 'new', '2', false],
  ['over Bluetooth', 'new', '3', true],
  ['over its own Wi-Fi', 'reset', 'Dining lamp', false],
  ['over Bluetooth', 'reset', 'Sofa lamp', true],
])(
  'sets up a lamp %s (%s) although the app was closed while the lamp connected',
  async (_, origin, which, hasBluetooth) => {
    setUp.app.phone.setNetwork({ hasBluetooth });
    const lamp = origin === 'new' ? await setUp.unpack('On its way', which) : setUp.home.device(which);
    if (origin === 'reset') await lamp.reset();
    expect(await setUp.find()).toBe(lamp);
    await setUp.enterHomeNetwork();
    await vi.waitFor(() => expect(lamp.setUp.isOpen).toBe(false));
    await expectHome(lamp, await restartApp());
  },
);

it('keeps the new key of a reset lamp, although the cloud still has the old one when the lamp is home', async () => {
  const { home } = setUp;
  setUp.app.phone.setNetwork({ hasBluetooth: false });
  const lamp = home.device('Dining lamp');
  await lamp.reset();
  await setUp.find();
  await setUp.enterHomeNetwork();
  await vi.waitFor(() => expect(lamp.setUp.isOpen).toBe(false));
  home.cloud.faults.freeze();
  const app = await restartApp();
  const isHome = () =>
    app.getDeviceList(app.store.getState()).some(({ localDeviceId }) => localDeviceId === lamp.deviceId);
  await vi.waitFor(() => expect(isHome()).toBe(true), 30_000);
  home.cloud.faults.thaw();
  await expectHome(lamp, app);
});

type Way = [name: string, revision: string, hasBluetooth: boolean];
const ways: Way[] = [
  ['of the first generation', '1', false],
  ['over its own Wi-Fi', '2', false],
  ['over Bluetooth', '3', true],
];

it.each(ways.filter(([, , hasBluetooth]) => !hasBluetooth))(
  'sets up a lamp %s although the user left while the phone was still on the lamp’s Wi-Fi',
  async (_, revision, hasBluetooth) => {
    setUp.onboardingTimeouts.networkChange = 1_000;
    const { phone } = setUp.app;
    phone.setNetwork({ hasBluetooth, returnsHome: false });
    const lamp = await setUp.unpack('Left', revision);
    await setUp.find();
    await setUp.enterHomeNetwork();
    await setUp.untilStep('WIFI_RECONNECT_TIMEOUT');
    setUp.leave();
    phone.setNetwork({ wifiName: 'Home' });
    await expectHome(lamp);
  },
);

it.each(ways)(
  'sets up a slow lamp %s although the user left at the error, and set up another lamp',
  async (_, revision, hasBluetooth) => {
    const { wifiNetworks } = setUp.home;
    const { deviceWait } = setUp.onboardingTimeouts;
    setUp.app.phone.setNetwork({ hasBluetooth });
    const slow = await setUp.unpack('Slow', revision);
    wifiNetworks.add({ ssid: 'Home', password: HOME_PASSWORD, level: -48, joining: 15_000 });
    setUp.onboardingTimeouts.deviceWait = 1_000;
    await setUp.find();
    await setUp.enterHomeNetwork();
    await setUp.untilStep('ERROR_DEVICE_CONNECTION');
    setUp.leave();

    wifiNetworks.add({ ssid: 'Home', password: HOME_PASSWORD, level: -48 });
    setUp.onboardingTimeouts.deviceWait = deviceWait;
    const other = await setUp.unpack('Other', revision);
    expect(await setUp.find()).toBe(other);
    await setUp.enterHomeNetwork();
    await setUp.untilStep('FINISHED');
    setUp.leave();
    await expectHome(slow);
    await expectHome(other);
  },
);

import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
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
  await rm(folder, { recursive: true, force: true });
});

/** The user closes the app and opens it again. */
async function startAnew(): Promise<TestApp> {
  await setUp.app.close();
  const { cloud, controlUrl } = setUp.home;
  next = await startTestApp({ cloudUrl: cloud.url, homeUrl: controlUrl, folder });
  next.connectDevices();
  return next;
}

/** The keys under which the account knows the lamp; each list must hold it once. */
function keysInCloud({ deviceId }: SimulatedDevice) {
  const { accounts, devices } = setUp.home.cloud.data.value;
  const inSettings = accounts[0]!.settings.devices.filter(({ localDeviceId }) => localDeviceId === deviceId);
  const registered = devices.filter((device) => device.deviceId === deviceId);
  return [...inSettings, ...registered].map(({ accessToken }) => accessToken);
}

it.each([
  ['of the first generation', 'new', '1', false],
  ['over its own Wi-Fi', 'new', '2', false],
  ['over Bluetooth', 'new', '3', true],
  ['over its own Wi-Fi', 'reset', 'Dining lamp', false],
  ['over Bluetooth', 'reset', 'Sofa lamp', true],
])(
  'takes a lamp home %s that was %s and on its way when the app was closed',
  async (_, origin, which, hasBluetooth) => {
    setUp.app.phone.setNetwork({ hasBluetooth });
    const lamp = origin === 'new' ? await setUp.unpack('On its way', which) : setUp.home.device(which);
    if (origin === 'reset') await lamp.reset();
    expect(await setUp.find()).toBe(lamp);
    await setUp.goHome();
    await vi.waitFor(() => expect(lamp.setUp.isOpen).toBe(false));
    const app = await startAnew();
    await vi.waitFor(
      () => expect(app.connectionOf(lamp.deviceId)).toMatchObject({ type: 'local', status: 'connected' }),
      20_000,
    );
    const { accessToken } = lamp.record;
    expect(app.store.getState().devices[lamp.deviceId]).toMatchObject({
      accessToken,
      onboardingComplete: true,
    });
    await vi.waitFor(() => expect(keysInCloud(lamp)).toEqual([accessToken, accessToken]));
  },
);

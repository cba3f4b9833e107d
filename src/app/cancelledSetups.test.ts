import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { adoptDevice } from '../../simulated-home/cloud/demoAccount';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import {
  overBluetooth,
  overOwnWifi,
  type SetUpWay,
  startTestSetUp,
  type TestSetUp,
} from './testing/startTestSetUp';

/*
 * If the user cancels a setup, the app and the cloud forget the new lamp. But they keep a lamp whose setup another
 * phone has completed in the meantime.
 */

let setUp: TestSetUp;
beforeAll(async () => {
  setUp = await startTestSetUp();
});
afterEach(() => setUp.cleanUp());
afterAll(() => setUp.close());

/** Leaves a setup unfinished: the app and the cloud have stored the new lamp, but it can't join the home network. */
async function setUpWithWrongPassword(way: SetUpWay): Promise<SimulatedDevice> {
  const lamp = await setUp.findNewLamp(way);
  await setUp.enterNetworkUntilTimeout('Home', 'wrong-password');
  expect(setUp.recordOf(lamp)).toBeDefined();
  expect(setUp.isInCloud(lamp)).toBe(true);
  return lamp;
}

it.each([
  ['over its own Wi-Fi', overOwnWifi],
  ['over Bluetooth', overBluetooth],
])('if the user cancels, a lamp that was being set up %s is removed from app and cloud', async (_, way) => {
  const lamp = await setUpWithWrongPassword(way);

  setUp.cancel();

  expect(setUp.recordOf(lamp)).toBeUndefined();
  await vi.waitFor(() => expect(setUp.isInCloud(lamp)).toBe(false));
});

describe('a lamp whose setup another phone has completed', () => {
  let lamp: SimulatedDevice;
  /** What the other phone has stored about the lamp. */
  let stored: object;

  beforeEach(async () => {
    lamp = await setUpWithWrongPassword(overBluetooth);
    stored = await completeOnOtherPhone(lamp);
  });

  async function expectToStay(): Promise<void> {
    await vi.waitFor(() => expect(setUp.recordOf(lamp)).toMatchObject(stored));
    await new Promise((resolve) => setTimeout(resolve, 500)); // by now, a deletion would have reached the cloud
    expect(setUp.isInCloud(lamp)).toBe(true);
  }

  it('stays if the user cancels the setup on this phone', async () => {
    setUp.cancel();

    await expectToStay();
  });

  it('stays if the user closes the setup on this phone without cancelling it', async () => {
    setUp.leave();

    await expectToStay();
  });
});

/** Stores the lamp in the cloud as another phone does after its setup. Resolves once this phone has been notified. */
async function completeOnOtherPhone(lamp: SimulatedDevice) {
  const { app, home } = setUp;
  const { id } = home.cloud.data.value.devices.find(({ deviceId }) => deviceId === lamp.deviceId)!;
  const stored = { cloudDeviceId: id, accessToken: 'token-of-other-phone', onboardingComplete: true };
  const notification = new Promise((resolve) => app.socket.once('syncSettings', resolve));
  adoptDevice(home.cloud, { ...lamp.record, ...stored });
  await notification;
  await vi.waitFor(() => expect(app.isQuiet()).toBe(true)); // this phone has synced with the cloud
  return stored;
}

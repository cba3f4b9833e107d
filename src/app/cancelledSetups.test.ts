import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { adoptDevice } from '../../simulated-home/cloud/demoAccount';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { overBluetooth, overOwnWifi, startTestSetUp, type TestSetUp } from './testing/startTestSetUp';

let setUp: TestSetUp;
beforeAll(async () => {
  setUp = await startTestSetUp();
  setUp.onboardingTimeouts.deviceWait = 1_000;
});
afterEach(() => setUp.cleanUp());
afterAll(() => setUp.close());

/** Runs a new lamp's setup until the lamp has been saved, but can't join the network. */
async function setUpWithWrongPassword(way: typeof overOwnWifi): Promise<SimulatedDevice> {
  const lamp = await setUp.findNewLamp(way);
  await setUp.enterNetwork('Home', 'wrong-password');
  await setUp.untilStep('ERROR_DEVICE_CONNECTION');
  expect(setUp.recordOf(lamp)).toBeDefined();
  expect(setUp.isInCloud(lamp)).toBe(true);
  return lamp;
}

it.each([
  ['over its own Wi-Fi', overOwnWifi],
  ['over Bluetooth', overBluetooth],
])('a lamp that is set up %s is removed from app and cloud if the user cancels', async (_, way) => {
  const lamp = await setUpWithWrongPassword(way);

  setUp.cancel();
  setUp.leave();

  expect(setUp.recordOf(lamp)).toBeUndefined();
  await vi.waitFor(() => expect(setUp.isInCloud(lamp)).toBe(false));
});

describe('a lamp whose setup another phone has finished', () => {
  let lamp: SimulatedDevice;
  /** What the other phone has saved. */
  let saved: { cloudDeviceId: string; accessToken: string; onboardingComplete: boolean };

  beforeEach(async () => {
    lamp = await setUpWithWrongPassword(overBluetooth);
    const { cloud } = setUp.home;
    const { id } = cloud.data.value.devices.find(({ deviceId }) => deviceId === lamp.deviceId)!;
    saved = { cloudDeviceId: id, accessToken: 'token-of-other-phone', onboardingComplete: true };
    adoptDevice(cloud, { ...lamp.record, ...saved });
    await new Promise((resolve) => setTimeout(resolve, 500));
    await vi.waitFor(() => expect(setUp.app.isQuiet()).toBe(true));
  });

  async function expectToStay(): Promise<void> {
    await vi.waitFor(() => expect(setUp.recordOf(lamp)).toMatchObject(saved));
    await new Promise((resolve) => setTimeout(resolve, 500));
    expect(setUp.isInCloud(lamp)).toBe(true);
  }

  it('stays if the user cancels the setup on this phone', async () => {
    setUp.cancel();
    setUp.leave();

    await expectToStay();
  });

  it('stays if the user leaves the setup on this phone', async () => {
    setUp.leave();

    await expectToStay();
  });
});

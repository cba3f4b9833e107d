import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { sleep } from '#/core/time';
import { adoptDevice } from '../../simulated-home/cloud/demoAccount';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import type { DeviceRecord } from '../../simulated-home/householdRecords';
import { cloud, untilSynced } from './testing/phonesAtHome';
import { bluetoothLamp, type LampKind, setUp, startSetUpAtHome, wifiLamp } from './testing/startSetUpAtHome';

/*
 * If the user cancels a setup, the app and the cloud forget the new lamp. If the user only leaves the setup, they keep the
 * lamp, because it may still join the home network.
 */

beforeAll(() => startSetUpAtHome());
afterEach(() => setUp.cleanUp());

/** The app and the cloud then have the new lamp, but it hasn't joined the home network. */
async function setUpWithWrongPassword(kind: LampKind): Promise<SimulatedDevice> {
  const lamp = await setUp.findNewLamp(kind);
  await setUp.enterPasswordUntilTimeout('wrong-password');
  expect(setUp.recordOf(lamp)).toBeDefined();
  expect(setUp.isInCloud(lamp)).toBe(true);
  return lamp;
}

it.each([
  ['over its own Wi-Fi', wifiLamp],
  ['over Bluetooth', bluetoothLamp],
])('a lamp is forgotten if the user cancels its setup %s', async (_, kind) => {
  const lamp = await setUpWithWrongPassword(kind);

  setUp.cancel();

  expect(setUp.recordOf(lamp)).toBeUndefined();
  await vi.waitFor(() => expect(setUp.isInCloud(lamp)).toBe(false));
});

it('a lamp stays if the user leaves its setup without cancelling', async () => {
  const lamp = await setUpWithWrongPassword(bluetoothLamp);

  setUp.leave();

  await expectToStay(lamp);
});

describe('a lamp that another phone has set up in the meantime', () => {
  let lamp: SimulatedDevice;
  let recordOfOtherPhone: Partial<DeviceRecord>;

  beforeEach(async () => {
    lamp = await setUpWithWrongPassword(bluetoothLamp);
    recordOfOtherPhone = await setUpOnOtherPhone(lamp);
  });

  it('stays if the user cancels the setup', async () => {
    setUp.cancel();

    await expectToStay(lamp, recordOfOtherPhone);
  });

  it('stays if the user leaves the setup', async () => {
    setUp.leave();

    await expectToStay(lamp, recordOfOtherPhone);
  });
});

/**
 * Stores the lamp in the cloud as another phone does after its own setup. Resolves to the stored record once this phone
 * has synced with the cloud.
 */
async function setUpOnOtherPhone(lamp: SimulatedDevice) {
  const { app } = setUp;
  const cloudDeviceId = setUp.recordOf(lamp)!.cloudDeviceId!; // The cloud keeps the id from the first setup.
  // Each phone changes `updatedAt` when it notes something about the lamp, such as its clock.
  const { updatedAt, ...recordFromSetUp } = lamp.record;
  const record = {
    ...recordFromSetUp,
    cloudDeviceId,
    accessToken: 'token-of-other-phone',
    onboardingComplete: true,
  };
  const notification = new Promise((resolve) => app.socket.once('syncSettings', resolve));
  adoptDevice(cloud, { ...record, updatedAt });
  await notification;
  await untilSynced(app);
  return record;
}

/** Expects that the lamp isn't deleted, and that the app has these values in its record. */
async function expectToStay(lamp: SimulatedDevice, record: Partial<DeviceRecord> = {}): Promise<void> {
  await sleep(500); // by now, a deletion would have reached the cloud
  expect(setUp.isInCloud(lamp)).toBe(true);
  await vi.waitFor(() => expect(setUp.recordOf(lamp)).toMatchObject(record));
}

import { expect } from 'vitest';
import { toDeviceRef } from '#/devices/deviceRef';
import type { SettingsDocument } from '../../../simulated-home/cloud/cloudData';
import { returnInsteadOfHome } from './cloudTroubles';
import { cloud, type Phone, pause, secretKeysOf, settingsInCloud } from './phonesOfOneCloud';

/*
 * For tests in which a phone reads a home that it can't understand completely, and then saves changes. Everything that
 * the user hasn't changed must stay as it is in the cloud.
 */

/** Returns the home as it is now in the cloud. Later changes don't affect it. */
export const copyHomeInCloud = (): SettingsDocument => structuredClone(settingsInCloud());

/** Makes a phone save the home: it creates the room "Attic", and moves the vacuum to the kitchen. */
export function changeRooms(phone: Phone): void {
  const [kitchen] = phone.store.getState().rooms.list;
  const vacuum = toDeviceRef(phone.device('Robot vacuum'));
  phone.addRoom('Attic');
  phone.store.dispatch(phone.roomActions.addDeviceToRoom({ id: kitchen!.id, device: vacuum }));
}

/** Makes a phone read what the cloud returns at the moment, and expects that the phone keeps all devices. */
export async function readWithoutLosingDevices(phone: Phone): Promise<void> {
  const devicesBefore = phone.devices().length;
  await phone.readCloud();
  expect(phone.devices()).toHaveLength(devicesBefore);
}

/** Makes the cloud return the real home again, and the phone read it. Before that, the phone has time to save changes. */
export async function letCloudReturnHomeAgain(phone: Phone): Promise<void> {
  await pause();
  cloud.faults.clear();
  phone.readHome();
}

/** Waits until the cloud has the changes of `changeRooms`, and expects everything else there as before. */
export async function expectOnlyRoomsChanged(before: SettingsDocument): Promise<void> {
  await expectChangedRooms(before);
  expect(settingsInCloud().devices[0]).toEqual(before.devices[0]);
  expect(settingsInCloud().routines).toEqual(before.routines);
}

/** Waits until the cloud has the changes of `changeRooms`. Expects that it still has the secret keys of all devices. */
async function expectChangedRooms(before: SettingsDocument): Promise<void> {
  const [kitchen, ...otherRooms] = before.rooms;
  const vacuum = toDeviceRef(before.devices.find(({ name }) => name === 'Robot vacuum')!);
  await expect
    .poll(() => settingsInCloud().rooms)
    .toEqual([
      { ...kitchen, devices: [...kitchen!.devices, vacuum] },
      ...otherRooms,
      expect.objectContaining({ name: 'Attic' }),
    ]);
  expect(secretKeysOf(settingsInCloud())).toEqual(secretKeysOf(before));
}

/**
 * Makes a phone read the home, and then save all of it, as it does after any change. Here, the change concerns rooms.
 * Expects that the cloud then has the changed rooms and the keys of all devices, and that the phone still has all devices
 * except perhaps the first one. The test itself checks that device.
 *
 * @param firstResponse Lists that the cloud returns at first instead of the real ones.
 */
export async function readAndSaveHome(
  phone: Phone,
  { firstResponse }: { firstResponse?: Partial<SettingsDocument> } = {},
): Promise<void> {
  const before = copyHomeInCloud();
  const otherDevices = before.devices.slice(1).map(({ localDeviceId }) => localDeviceId);
  if (firstResponse) returnInsteadOfHome({ ...before, ...firstResponse });
  await phone.readCloud();
  expect(Object.keys(phone.store.getState().devices)).toEqual(expect.arrayContaining(otherDevices));
  changeRooms(phone);
  if (firstResponse) await letCloudReturnHomeAgain(phone);
  await expectChangedRooms(before);
}

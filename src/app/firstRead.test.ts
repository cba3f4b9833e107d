import { expect, it } from 'vitest';
import { returnInsteadOfHome } from './testing/cloudTroubles';
import {
  cloud,
  pause,
  roomsInCloud,
  secretKeysOf,
  settingsInCloud,
  startPhone,
} from './testing/phonesOfOneCloud';

// When a phone logs in, the cloud may return a home without some of its lists. If the phone took these lists for empty and
// saved them, their records would be lost.

it('a phone does not overwrite a home that the cloud returns with empty lists', async () => {
  const firstPhone = await startPhone();
  firstPhone.addRoom('Cellar');
  await expect.poll(roomsInCloud).toContain('Cellar');
  const { devices, configuration } = structuredClone(settingsInCloud());

  // The configuration has the time of this change, which shows that the home can't be empty.
  returnInsteadOfHome({ devices: [], configuration });
  const newPhone = await startPhone();
  newPhone.addRoom('Attic');
  await pause(); // in case the phone saves the empty lists
  expect(settingsInCloud().devices).toEqual(devices);

  cloud.faults.clear();
  await expect.poll(roomsInCloud).toContain('Attic');
  expect(settingsInCloud().devices).toEqual(devices);
  expect(newPhone.devices()).toHaveLength(devices.length);
});

it('a phone does not overwrite the devices if the cloud returns only rooms', async () => {
  const secretKeys = secretKeysOf(settingsInCloud()); // Without them, nobody could control the devices.
  returnInsteadOfHome({ rooms: [] });
  const phone = await startPhone();

  phone.addRoom('Attic');

  await expect.poll(roomsInCloud).toEqual(['Attic']);
  await pause(); // in case the phone also saves its devices
  expect(secretKeysOf(settingsInCloud())).toEqual(secretKeys);
});

import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { letCloudNotifyPhonesFirst, recordMessageAbout } from './testing/cloudTroubles';
import { createAutomation } from './testing/newRecords';
import {
  createAndSaveRoom,
  roomsInCloud,
  settingsInCloud,
  shortTimeouts,
  startTwoPhones,
  untilSynced,
} from './testing/phonesOfOneCloud';

// Two phones share a home. They are notified of each other's changes on a live channel.

it('a phone whose live channel has died opens a new one when it changes its network', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  phone.loseChannelUnnoticed();

  phone.switchToMobileNetwork();
  otherPhone.addRoom('Attic');

  // Otherwise, the phone would notice the dead channel only after 45 seconds.
  await expect.poll(phone.rooms, { timeout: 30_000 }).toContain('Attic');
});

it('an old message that arrives again undoes no later changes', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  const messageAboutCellar = recordMessageAbout('Cellar', phone);
  otherPhone.addRoom('Cellar');
  await expect.poll(phone.rooms).toContain('Cellar');
  await createAndSaveRoom(phone, 'Attic');
  await untilSynced(otherPhone);

  await messageAboutCellar.sendAgain(); // It contains all rooms of that time, so the attic is missing.
  phone.addRoom('Loft'); // With this change, the phone saves all rooms.

  const rooms = ['Kitchen', 'Living room', 'Bedroom', 'Cellar', 'Attic', 'Loft'];
  await expect.poll(roomsInCloud).toEqual(rooms);
  await expect.poll(phone.rooms).toEqual(rooms);
  await expect.poll(otherPhone.rooms).toEqual(rooms);
});

// The change with the latest time wins. The phones take turns, so that the test fails if either of them gets times wrong.
it('the latest name wins if two phones rename a room in quick succession', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);

  phone.renameRoom('Kitchen', 'First name');
  await expect.poll(otherPhone.rooms).toContain('First name');
  otherPhone.renameRoom('First name', 'Second name');
  await expect.poll(phone.rooms).toContain('Second name');
  phone.renameRoom('Second name', 'Third name');
  await expect.poll(otherPhone.rooms).toContain('Third name');
  otherPhone.renameRoom('Third name', 'Last name');
  await untilSynced(phone, otherPhone);

  expect(roomsInCloud()).toEqual(['Last name', 'Living room', 'Bedroom']);
  expect(phone.rooms()).toEqual(['Last name', 'Living room', 'Bedroom']);
  expect(otherPhone.rooms()).toEqual(['Last name', 'Living room', 'Bedroom']);
});

it('phones show rooms in the same order, even if they create them at the same time', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);

  for (const number of [1, 2, 3, 4, 5]) {
    phone.addRoom(`Room A${number}`);
    otherPhone.addRoom(`Room B${number}`);
    await sleep(100); // several rooms are created in the same second, but not all
  }

  await untilSynced(phone, otherPhone);
  expect(roomsInCloud()).toHaveLength(3 + 10); // The home had 3 rooms before.
  expect(phone.rooms()).toEqual(roomsInCloud());
  expect(otherPhone.rooms()).toEqual(roomsInCloud());
});

it('an edited automation keeps its place, even if the cloud notifies phones before it responds', async () => {
  settingsInCloud().automations = ['Morning', 'Noon', 'Evening'].map(createAutomation);
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  letCloudNotifyPhonesFirst();

  await phone.saveAutomation('Noon', (stored) => ({ ...stored!, name: 'Lunch' }));

  await untilSynced(phone, otherPhone);
  expect(settingsInCloud().automations.map(({ name }) => name)).toEqual(['Morning', 'Lunch', 'Evening']);
  expect(phone.automations()).toEqual(['Morning', 'Lunch', 'Evening']);
  expect(otherPhone.automations()).toEqual(['Morning', 'Lunch', 'Evening']);
});

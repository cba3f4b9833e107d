import { setTimeout as sleep } from 'node:timers/promises';
import { describe, expect, it } from 'vitest';
import { ignoreUploads } from './testing/cloudTroubles';
import {
  cloud,
  pause,
  roomsInCloud,
  shortTimeouts,
  startTwoPhones,
  untilSynced,
} from './testing/phonesOfOneCloud';

// Two phones share a home with three rooms: "Kitchen", "Living room" and "Bedroom".

describe('a phone that was offline', () => {
  it('uploads its changes, even after a restart of the app', async () => {
    const [offlinePhone, otherPhone] = await startTwoPhones();
    await offlinePhone.goOffline();
    offlinePhone.addRoom('Attic');
    offlinePhone.removeRoom('Kitchen');
    otherPhone.addRoom('Cellar');
    await expect.poll(roomsInCloud).toEqual(['Kitchen', 'Living room', 'Bedroom', 'Cellar']);

    await offlinePhone.closeApp();
    const reopenedPhone = await offlinePhone.reopenApp(); // online

    await expect
      .poll(() => reopenedPhone.rooms().toSorted())
      .toEqual(['Attic', 'Bedroom', 'Cellar', 'Living room']);
    reopenedPhone.addRoom('Hall');
    await expect
      .poll(() => roomsInCloud().toSorted())
      .toEqual(['Attic', 'Bedroom', 'Cellar', 'Hall', 'Living room']);
    await expect.poll(otherPhone.rooms).toEqual(roomsInCloud());
  });

  it('drops a room that another phone has removed in the meantime', async () => {
    const [offlinePhone, otherPhone] = await startTwoPhones();
    offlinePhone.addRoom('Attic');
    await expect.poll(otherPhone.rooms).toContain('Attic');
    await expect.poll(roomsInCloud).toContain('Attic');
    await offlinePhone.goOffline();
    otherPhone.removeRoom('Attic');
    await expect.poll(roomsInCloud).not.toContain('Attic');

    offlinePhone.goOnline();

    await expect.poll(offlinePhone.rooms).not.toContain('Attic');
    await pause(); // in case a phone brings the room back
    for (const rooms of [offlinePhone.rooms(), otherPhone.rooms(), roomsInCloud()])
      expect(rooms).not.toContain('Attic');
  });
});

it('old changes that a phone uploads after a restart do not undo newer ones', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);

  ignoreUploads(); // The other phone is still notified of the changes.
  phone.renameRoom('Kitchen', 'Old name');
  phone.renameRoom('Living room', 'First name');
  await expect.poll(otherPhone.rooms).toEqual(['Old name', 'First name', 'Bedroom']);
  expect(phone.hasUnsavedChanges()).toBe(true); // so it will try again after the restart
  await phone.closeApp();
  cloud.faults.clear();

  await untilChangesAreOld();
  // The newer names have to win, wherever they are in the alphabet.
  otherPhone.renameRoom('Old name', 'New name');
  otherPhone.renameRoom('First name', 'Last name');
  await expect.poll(roomsInCloud).toEqual(['New name', 'Last name', 'Bedroom']);
  await untilSynced(otherPhone);

  const reopenedPhone = await phone.reopenApp();
  await reopenedPhone.untilRead();
  await untilSynced(reopenedPhone, otherPhone);

  expect(roomsInCloud()).toEqual(['New name', 'Last name', 'Bedroom']);
  expect(reopenedPhone.rooms()).toEqual(['New name', 'Last name', 'Bedroom']);
  expect(otherPhone.rooms()).toEqual(['New name', 'Last name', 'Bedroom']);
});

/** For a few seconds after a change, phones consider that it may still be on its way. */
const untilChangesAreOld = () => sleep(2 * shortTimeouts.settling);

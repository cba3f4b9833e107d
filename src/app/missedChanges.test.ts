import { setTimeout as sleep } from 'node:timers/promises';
import { beforeEach, describe, expect, it, onTestFailed } from 'vitest';
import { createRandom } from '#/communication/managers/testing/createRandom';
import {
  cloud,
  type Phone,
  pause,
  roomsInCloud,
  settingsInCloud,
  shortTimeouts,
  startTwoPhones,
  untilSynced,
} from './testing/phonesOfOneCloud';

/*
 * Phones are notified of each other's changes on a live channel. Without it, they can still read and save the home. The
 * demo home has three rooms: "Kitchen", "Living room" and "Bedroom".
 */

const atticAndCellar = expect.arrayContaining(['Attic', 'Cellar']);

describe('a phone that has missed a change while its live channel was closed', () => {
  let phoneThatMissedCellar: Phone;
  beforeEach(async () => {
    const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
    await untilSynced(phone, otherPhone); // after that, phones only read the home for a reason
    phone.closeChannel();
    otherPhone.addRoom('Cellar');
    await expect.poll(roomsInCloud).toContain('Cellar');
    await pause(); // in case the phone is notified
    expect(phone.rooms()).not.toContain('Cellar');
    phoneThatMissedCellar = phone;
  });

  it('shows the change as soon as the channel is open again', async () => {
    phoneThatMissedCellar.openChannel();

    await expect.poll(phoneThatMissedCellar.rooms).toContain('Cellar');
  });

  it('shows the change when the user pulls to refresh', async () => {
    phoneThatMissedCellar.store.dispatch(phoneThatMissedCellar.syncDevicesRoomsSignal());

    await expect.poll(phoneThatMissedCellar.rooms).toContain('Cellar');
  });
});

describe('other phones keep what a phone has saved without a live channel', () => {
  let phoneWithoutChannel: Phone;
  let otherPhone: Phone;
  beforeEach(async () => {
    [phoneWithoutChannel, otherPhone] = await startTwoPhones();
    phoneWithoutChannel.closeChannel();
  });

  it('when they save a room', async () => {
    phoneWithoutChannel.addRoom('Attic');
    await expect.poll(roomsInCloud).toContain('Attic');

    otherPhone.addRoom('Cellar');

    await expect.poll(roomsInCloud).toEqual(atticAndCellar);
    await expect.poll(otherPhone.rooms).toEqual(atticAndCellar);
  });

  it('when they save an automation', async () => {
    await phoneWithoutChannel.addAutomation('Morning');
    await phoneWithoutChannel.closeApp();
    expect(otherPhone.automations()).toEqual([]);

    await otherPhone.addAutomation('Evening');

    expect(settingsInCloud().automations.map(({ name }) => name)).toEqual(['Morning', 'Evening']);
    expect(otherPhone.automations()).toEqual(['Morning', 'Evening']);
  });
});

it('a phone misses no changes while its new live channel is being registered', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  phone.closeChannel();
  phone.addRoom('Attic');
  await untilSynced(phone); // after that, the phone only reads the home for a reason
  expect(roomsInCloud()).toContain('Attic');

  // The phone opens a channel and reads the home. The cloud only notifies it once the channel is registered.
  cloud.faults.add({ what: 'register', delay: 600, times: 1 });
  cloud.journal.clear();
  phone.openChannel();
  await cloud.journal.waitFor(({ what }) => what === 'GET /settings');
  otherPhone.addRoom('Cellar');

  await expect.poll(phone.rooms).toEqual(atticAndCellar);
  await expect.poll(otherPhone.rooms).toEqual(atticAndCellar);
  await expect.poll(roomsInCloud).toEqual(atticAndCellar);
});

it('phones open new live channels if the cloud has closed the old ones', async () => {
  const [phone, otherPhone] = await startTwoPhones();
  cloud.io.disconnectSockets();
  await expect.poll(() => phone.socket.connected).toBe(false);

  await expect.poll(() => phone.socket.connected).toBe(true);
  await expect.poll(() => otherPhone.socket.connected).toBe(true);
  await pause(); // until both channels are registered
  phone.addRoom('Attic');

  await expect.poll(otherPhone.rooms).toContain('Attic');
});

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

it('a phone that was closed during its upload does not undo what others have changed since', async () => {
  const [closedPhone, otherPhone] = await startTwoPhones(shortTimeouts);

  // The changes arrive, but the phone doesn't know that. So it will try to save them again.
  cloud.faults.add({ what: 'POST /settings', silent: true });
  closedPhone.renameRoom('Kitchen', 'Galley');
  closedPhone.renameRoom('Living room', 'Parlour');
  await expect.poll(otherPhone.rooms).toEqual(['Galley', 'Parlour', 'Bedroom']);
  expect(closedPhone.hasUnsavedChanges()).toBe(true);
  await closedPhone.closeApp();
  cloud.faults.clear();

  // If two changes had the same timestamp, the winner would depend on the names alone. So one of the new names sorts
  // after the former one, and the other before it.
  await sleep(2 * shortTimeouts.settling); // until the first changes no longer count as recent
  otherPhone.renameRoom('Galley', 'Scullery');
  otherPhone.renameRoom('Parlour', 'Lounge');
  await expect.poll(roomsInCloud).toEqual(['Scullery', 'Lounge', 'Bedroom']);
  await untilSynced(otherPhone);

  const reopenedPhone = await closedPhone.reopenApp();
  await reopenedPhone.untilRead();
  await untilSynced(reopenedPhone, otherPhone);

  for (const rooms of [roomsInCloud(), reopenedPhone.rooms(), otherPhone.rooms()])
    expect(rooms).toEqual(['Scullery', 'Lounge', 'Bedroom']);
});

it('two phones that go offline again and again lose no rooms', async () => {
  const [phone, otherPhone] = await startTwoPhones();
  const alice: User = { name: 'Alice', phone, rooms: [] };
  const bob: User = { name: 'Bob', phone: otherPhone, rooms: [] };
  const log: string[] = [];
  onTestFailed(() => console.log(log.join('\n')));

  const random = createRandom(1038);
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;
  for (let step = 0; step < 80; step++) {
    const user = pick([alice, bob]);
    const event = pick(Object.keys(events));
    log.push(`${user.name} ${event}`);
    events[event]!(user);
    await sleep(40);
  }

  cloud.faults.clear();
  for (const each of [phone, otherPhone]) {
    each.goOnline();
    each.closeChannel();
    each.openChannel(); // without the usual pause
  }
  const expected = ['Kitchen', 'Living room', 'Bedroom', ...alice.rooms, ...bob.rooms].toSorted();
  await expect.poll(() => roomsInCloud().toSorted()).toEqual(expected);
  await expect.poll(() => phone.rooms().toSorted()).toEqual(expected);
  await expect.poll(() => otherPhone.rooms().toSorted()).toEqual(expected);
});

interface User {
  name: string;
  phone: Phone;
  /** The rooms that the user has created and not removed. Users only remove their own rooms. */
  rooms: string[];
}

let roomCount = 0;
function addRoom({ phone, rooms }: User): void {
  const name = `Room ${++roomCount}`;
  rooms.push(name);
  phone.addRoom(name);
}

/** What can happen to a user, or to the cloud. */
const events: Record<string, (user: User) => void> = {
  'adds a room': addRoom,
  'adds another room': addRoom, // so that more rooms are added than removed
  'removes a room': ({ phone, rooms }) => {
    const name = rooms.shift();
    if (name) phone.removeRoom(name);
  },
  'goes offline': ({ phone }) => void phone.goOffline(),
  'goes online': ({ phone }) => phone.goOnline(),
  'reads the home': ({ phone }) => phone.readHome(),
  'meets a cloud that refuses a save': () =>
    cloud.faults.add({ what: 'POST /settings', status: 503, times: 1 }),
  'meets a cloud that responds late': () => cloud.faults.add({ what: 'GET /settings', delay: 30, times: 1 }),
};

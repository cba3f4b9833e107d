import { setTimeout as sleep } from 'node:timers/promises';
import { describe, expect, it } from 'vitest';
import { createRandom } from '#/communication/managers/testing/createRandom';
import { createAutomation } from './testing/newRecords';
import {
  cloud,
  type Phone,
  pause,
  roomsInCloud,
  settingsInCloud,
  shortTimeouts,
  startTwoPhones,
  untilSettled,
} from './testing/phonesOfOneCloud';

/* Phones of the same home that were cut off from each other for a while. */

describe('a phone whose live channel was closed', () => {
  it('shows other phones’ changes as soon as the channel is open again', async () => {
    const phone = await startAndMissChange();

    phone.socket.connect();

    await expect.poll(phone.rooms).toContain('Cellar');
  });

  it('shows other phones’ changes when the user pulls to refresh', async () => {
    const phone = await startAndMissChange();

    phone.store.dispatch(phone.syncDevicesRoomsSignal());

    await expect.poll(phone.rooms).toContain('Cellar');
  });

  async function startAndMissChange() {
    const [phone, otherPhone] = await startTwoPhones();
    phone.closeChannel();
    otherPhone.addRoom('Cellar');
    await expect.poll(roomsInCloud).toContain('Cellar');
    expect(phone.rooms()).not.toContain('Cellar');
    return phone;
  }

  it('saves a room that the next save of another phone keeps', async () => {
    const [phone, otherPhone] = await startTwoPhones();
    phone.closeChannel();
    phone.addRoom('Attic');
    await expect.poll(roomsInCloud).toContain('Attic');

    otherPhone.addRoom('Cellar');

    const both = expect.arrayContaining(['Attic', 'Cellar']);
    await expect.poll(roomsInCloud).toEqual(both);
    await expect.poll(otherPhone.rooms).toEqual(both);
  });

  it('saves an automation that the next save of another phone keeps', async () => {
    const [phone, otherPhone] = await startTwoPhones();
    phone.closeChannel();
    await phone.saveAutomation('Morning', () => createAutomation('Morning'));
    await phone.shutDown();
    expect(otherPhone.store.getState().automations).toEqual({});

    await otherPhone.saveAutomation('Evening', () => createAutomation('Evening'));

    expect(settingsInCloud().automations.map(({ id }) => id)).toEqual(['Morning', 'Evening']);
    expect(Object.keys(otherPhone.store.getState().automations)).toEqual(['Morning', 'Evening']);
  });

  it('syncs changes that were made before the new channel was registered', async () => {
    const [phone, otherPhone] = await startTwoPhones();
    phone.closeChannel();
    phone.addRoom('Attic');
    await expect.poll(roomsInCloud).toContain('Attic');

    cloud.faults.add({ what: 'register', delay: 600, times: 1 });
    cloud.journal.clear();
    phone.socket.connect();
    await cloud.journal.waitFor(({ what }) => what === 'GET /settings');
    otherPhone.addRoom('Cellar');

    const both = expect.arrayContaining(['Attic', 'Cellar']);
    await expect.poll(phone.rooms).toEqual(both);
    await expect.poll(otherPhone.rooms).toEqual(both);
    await expect.poll(roomsInCloud).toEqual(both);
  });

  it('reconnects automatically if the cloud has closed the channel', async () => {
    const [phone, otherPhone] = await startTwoPhones();
    cloud.io.disconnectSockets();
    await expect.poll(() => phone.socket.connected).toBe(false);

    await expect.poll(() => phone.socket.connected).toBe(true);
    await expect.poll(() => otherPhone.socket.connected).toBe(true);
    await pause(); // until both are registered again
    phone.addRoom('Attic');

    await expect.poll(otherPhone.rooms).toContain('Attic');
  });
});

describe('a phone that was offline', () => {
  it('keeps its unsaved changes, even after a restart of the app', async () => {
    const [phone, otherPhone] = await startTwoPhones();
    phone.goOffline();
    phone.addRoom('Attic');
    phone.removeRoom('Kitchen');
    otherPhone.addRoom('Cellar');
    await expect.poll(roomsInCloud).toEqual(['Kitchen', 'Living room', 'Bedroom', 'Cellar']);

    await phone.shutDown();
    const reopened = await phone.reopen();

    await expect
      .poll(() => reopened.rooms().toSorted())
      .toEqual(['Attic', 'Bedroom', 'Cellar', 'Living room']);
    reopened.addRoom('Hall');
    await expect
      .poll(() => roomsInCloud().toSorted())
      .toEqual(['Attic', 'Bedroom', 'Cellar', 'Hall', 'Living room']);
    await expect.poll(otherPhone.rooms).toEqual(roomsInCloud());
  });

  it('drops a new room that another phone has removed in the meantime', async () => {
    const [phone, otherPhone] = await startTwoPhones();
    phone.addRoom('Attic');
    await expect.poll(otherPhone.rooms).toContain('Attic');
    await expect.poll(roomsInCloud).toContain('Attic');
    phone.goOffline();
    await expect.poll(() => phone.socket.connected).toBe(false);
    otherPhone.removeRoom('Attic');
    await expect.poll(roomsInCloud).not.toContain('Attic');

    phone.goOnline();

    await expect.poll(phone.rooms).not.toContain('Attic');
    await pause(); // in case a phone brings the room back
    for (const rooms of [phone.rooms(), otherPhone.rooms(), roomsInCloud()])
      expect(rooms).not.toContain('Attic');
  });
});

it('undoes no later changes on a phone that was closed while it uploaded its own', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  phone.goOffline();
  phone.renameRoom('Kitchen', 'Galley');
  phone.renameRoom('Living room', 'Parlour');
  await phone.shutDown();
  // Simulates an upload that was sent after the phone had stored its state for the last time.
  cloud.data.change(() => {
    const [kitchen, livingRoom] = settingsInCloud().rooms;
    kitchen!.name = 'Galley';
    livingRoom!.name = 'Parlour';
  });
  otherPhone.readEverything();
  await expect.poll(otherPhone.rooms).toEqual(['Galley', 'Parlour', 'Bedroom']);
  await sleep(2 * shortTimeouts.settling);

  // If two changes had the same timestamp, the winner would depend on the names alone. So one of the new names sorts
  // after the former one, and the other before it.
  otherPhone.renameRoom('Galley', 'Scullery');
  otherPhone.renameRoom('Parlour', 'Lounge');
  await expect.poll(roomsInCloud).toEqual(['Scullery', 'Lounge', 'Bedroom']);
  await untilSettled([otherPhone]);
  const reopenedPhone = await phone.reopen();
  await reopenedPhone.untilRead();
  await untilSettled([reopenedPhone, otherPhone]);

  for (const rooms of [roomsInCloud(), reopenedPhone.rooms(), otherPhone.rooms()])
    expect(rooms).toEqual(['Scullery', 'Lounge', 'Bedroom']);
});

it('loses no rooms if two phones go offline again and again', async () => {
  const phones = await startTwoPhones();
  const random = createRandom(1038);
  const pick = <T>(list: readonly T[]): T | undefined => list[Math.floor(random() * list.length)];
  /** The rooms that each phone has created. The phones remove only their own. */
  const createdRooms = new Map(phones.map((phone) => [phone, new Set<string>()]));
  let count = 0;
  const addRoom = (phone: Phone) => {
    const name = `Room ${++count}`;
    createdRooms.get(phone)!.add(name);
    phone.addRoom(name);
  };
  const removeRoom = (phone: Phone) => {
    const name = pick([...createdRooms.get(phone)!]);
    if (!name) return;
    createdRooms.get(phone)!.delete(name);
    phone.removeRoom(name);
  };
  const events: ((phone: Phone) => void)[] = [
    addRoom,
    addRoom, // more often than the others
    removeRoom,
    (phone) => phone.goOffline(),
    (phone) => phone.goOnline(),
    (phone) => phone.readHome(),
    () => cloud.faults.add({ what: 'POST /settings', status: 503, times: 1 }),
    () => cloud.faults.add({ what: 'GET /settings', delay: 30, times: 1 }),
  ];

  for (let step = 0; step < 80; step++) {
    pick(events)!(pick(phones)!);
    await sleep(40);
  }
  cloud.faults.clear();
  for (const phone of phones) {
    phone.goOnline();
    phone.socket.disconnect().connect();
    await expect.poll(() => phone.socket.connected).toBe(true);
    await pause(); // until the phone is registered again
    addRoom(phone);
    await expect.poll(roomsInCloud).toContain(`Room ${count}`);
  }

  const expected = [
    'Kitchen',
    'Living room',
    'Bedroom',
    ...[...createdRooms.values()].flatMap((rooms) => [...rooms]),
  ];
  for (const readRooms of [roomsInCloud, ...phones.map(({ rooms }) => rooms)])
    await expect.poll(() => readRooms().toSorted()).toEqual(expected.toSorted());
});

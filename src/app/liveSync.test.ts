import { performance } from 'node:perf_hooks';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { createWakeupRoutine } from '#/control/testing/schedules';
import { letCloudNotifyPhonesFirst } from './testing/cloudTroubles';
import { createAutomation } from './testing/newRecords';
import {
  cloud,
  home,
  type Phone,
  roomsInCloud,
  settingsInCloud,
  shortTimeouts,
  startPhone,
  startTwoPhones,
  untilSynced,
} from './testing/phonesOfOneCloud';

/* Phones are notified of each other's changes on a live channel. */

it('a phone whose live channel has died opens a new one when it changes its network', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  phone.loseChannelUnnoticed();

  phone.switchToMobileNetwork();
  otherPhone.addRoom('Attic');

  // Otherwise, the phone would notice the dead channel only after 45 seconds.
  await expect.poll(phone.rooms, { timeout: 30_000 }).toContain('Attic');
});

it('other phones show a change within 0.3 seconds if the cloud responds within 50 milliseconds', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  cloud.faults.add({ what: '* /*', delay: 50 }); // all requests

  const durations: number[] = [];
  for (const room of ['Attic', 'Cellar', 'Hall', 'Loft', 'Studio']) {
    await untilSynced(phone);
    const duration = await measure(async () => {
      phone.addRoom(room);
      await untilShown(otherPhone, room);
    });
    durations.push(duration);
  }

  expect(Math.min(...durations)).toBeLessThan(300); // the others may have waited for the machine
});

it('phones send no requests to the cloud while nobody changes anything', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  phone.addRoom('Attic');
  await expect.poll(otherPhone.rooms).toContain('Attic');
  await untilSynced(phone, otherPhone);

  cloud.journal.clear();
  await sleep(3 * shortTimeouts.settling); // longer than any pause between two steps of a sync

  expect(cloud.journal.list().map(({ what }) => what)).toEqual([]);
});

it('the latest names win if two phones rename the same rooms in quick succession', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  // If two changes had the same timestamp, chance would decide which one wins. With six rooms, this test can't pass by
  // luck.
  const sixRooms = (word: string) => [1, 2, 3, 4, 5, 6].map((number) => `${word} ${number}`);
  for (const room of sixRooms('New')) phone.addRoom(room);
  await expect.poll(otherPhone.rooms).toEqual(expect.arrayContaining(sixRooms('New')));

  await renameRooms(otherPhone, { from: 'New', to: 'Red' });
  await renameRooms(phone, { from: 'Red', to: 'Green' });
  await renameRooms(otherPhone, { from: 'Green', to: 'Blue' });
  await renameRooms(phone, { from: 'Blue', to: 'White' });

  await untilSynced(phone, otherPhone);
  expect(roomsInCloud()).toEqual(expect.arrayContaining(sixRooms('White')));

  /** Renames the rooms on one phone, and waits until both phones show the new names. */
  async function renameRooms(renamingPhone: Phone, { from, to }: { from: string; to: string }) {
    for (const number of [1, 2, 3, 4, 5, 6]) renamingPhone.renameRoom(`${from} ${number}`, `${to} ${number}`);
    for (const each of [phone, otherPhone])
      await expect.poll(each.rooms).toEqual(expect.arrayContaining(sixRooms(to)));
  }
});

it('an old message that arrives again undoes no later changes', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  const isNotified = nextMessageAbout('Cellar', phone);
  otherPhone.addRoom('Cellar');
  const oldMessage = await isNotified;
  await expect.poll(phone.rooms).toContain('Cellar');
  phone.addRoom('Attic');
  await expect.poll(roomsInCloud).toContain('Attic');
  await untilSynced(phone, otherPhone);

  const isNotifiedAgain = nextMessageAbout('Cellar', phone);
  cloud.io.to(phone.socket.id!).emit('syncSettings', oldMessage);
  await isNotifiedAgain;
  phone.addRoom('Loft');

  await expect.poll(roomsInCloud).toContain('Loft');
  expect(roomsInCloud()).toEqual(expect.arrayContaining(['Cellar', 'Attic']));
  await expect.poll(phone.rooms).toEqual(roomsInCloud());
  await expect.poll(otherPhone.rooms).toEqual(roomsInCloud());
});

it('a routine with sixty lamps causes at most three uploads of the home', async () => {
  const lamps = await Promise.all(Array.from({ length: 60 }, (_, index) => addLamp(`Lamp ${index}`)));
  const phone = await startPhone({ uploadRest: 2000, settling: 4000 }); // pauses between uploads as in the app
  phone.connectDevices();
  for (const { deviceId } of lamps)
    await expect.poll(() => phone.connectionOf(deviceId)?.status).toBe('connected');
  await phone.untilRead();
  await untilSynced(phone);

  cloud.journal.clear();
  const routine = createWakeupRoutine(lamps.map(({ deviceId }) => deviceId));
  phone.store.dispatch(phone.routineActions.addRoutine(routine));
  phone.routineCommands.addRoutineToAllDevices(routine, []);

  // Each lamp that stores the routine changes the home, because phones note which lamps still lack it.
  for (const lamp of lamps) await expect.poll(() => lamp.slots).not.toEqual([]);
  await untilSynced(phone);
  expect(cloud.journal.list('POST /settings').length).toBeLessThanOrEqual(3);
  expect(settingsInCloud().routines).toHaveLength(1);
});

it('phones show rooms in the same order, even if they create them at the same time', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);

  for (const number of [1, 2, 3, 4, 5]) {
    phone.addRoom(`Room A${number}`);
    otherPhone.addRoom(`Room B${number}`);
    await sleep(100); // several rooms are created in the same second, but not all
  }

  await untilSynced(phone, otherPhone);
  expect(roomsInCloud()).toHaveLength(cloud.household.rooms.length + 10);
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

/**
 * Returns how many milliseconds a task takes, without the time that the machine spends on other programs. Phones and
 * cloud run in this process, so what counts is the time in which it waits, and its processor time.
 */
async function measure(task: () => Promise<void>): Promise<number> {
  const loop = performance.eventLoopUtilization();
  const processor = process.cpuUsage();
  await task();
  const { user, system } = process.cpuUsage(processor); // in microseconds
  return performance.eventLoopUtilization(loop).idle + (user + system) / 1000;
}

/** Resolves at the very moment when a phone shows a room. */
const untilShown = ({ store, rooms }: Phone, room: string) =>
  new Promise<void>((resolve) => {
    const unsubscribe = store.subscribe(() => {
      if (!rooms().includes(room)) return;
      unsubscribe();
      resolve();
    });
  });

/** Resolves to the next message on a phone's live channel that mentions a room. */
const nextMessageAbout = (room: string, { socket }: Phone) =>
  new Promise<unknown>((resolve) => {
    socket.on('syncSettings', (message: unknown) => {
      if (JSON.stringify(message).includes(room)) resolve(message);
    });
  });

const addLamp = (name: string) =>
  home.addDevice({
    name,
    productId: '@tovra.lighting.rgb-cw-ww.e27',
    hardwareRevision: '3',
    firmwareVersion: 'V1.1.1.310',
  });

import { performance } from 'node:perf_hooks';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { wakeup } from '#/control/testing/schedules';
import { notifyBeforeResponding } from './testing/cloudTroubles';
import { createAutomation, createRoom } from './testing/newRecords';
import {
  cloud,
  home,
  type Phone,
  roomsInCloud,
  settingsInCloud,
  shortTimeouts,
  startPhone,
  startTwoPhones,
  untilSettled,
} from './testing/phonesOfOneCloud';

it('receives other phones’ changes again at once if the phone has changed its network', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  phone.loseChannel();

  phone.phone.setNetwork({ type: 'cellular' });
  otherPhone.addRoom('Attic');

  // Without the change of network, the phone would notice the dead channel only after 45 seconds.
  await expect.poll(phone.rooms, { timeout: 30_000 }).toContain('Attic');
});

it('shows a change on other phones within 0.3 seconds if the cloud responds within 50 milliseconds', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  cloud.faults.add({ what: '* /*', delay: 50 });

  const durations: number[] = [];
  for (const room of ['Attic', 'Cellar', 'Hall', 'Loft', 'Studio']) {
    await untilSettled([phone]);
    const duration = await measure(async () => {
      phone.addRoom(room);
      await untilShown(otherPhone, room);
    });
    durations.push(duration);
  }

  expect(Math.min(...durations)).toBeLessThan(300);
});

it('sends no requests to the cloud while nobody changes anything', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  phone.addRoom('Attic');
  await expect.poll(otherPhone.rooms).toContain('Attic');
  await untilSettled([phone, otherPhone]);

  cloud.journal.clear();
  await sleep(3 * shortTimeouts.settling);

  expect(cloud.journal.list().map(({ what }) => what)).toEqual([]);
});

it('shows the latest names if two phones rename the same rooms in turn, without delay', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  // If two changes had the same timestamp, chance would decide which one wins. With six rooms, this test can't pass by
  // luck.
  const ids = ['A', 'B', 'C', 'D', 'E', 'F'];
  for (const id of ids) phone.addRoom(id);
  await expect.poll(otherPhone.rooms).toEqual(expect.arrayContaining(ids));

  await renameAll(otherPhone, { suffix: '1' });
  await renameAll(phone, { suffix: '2' });
  await renameAll(otherPhone, { suffix: '3' });
  await renameAll(phone, { suffix: '4' });

  await untilSettled([phone, otherPhone]);
  expect(roomsInCloud()).toEqual(expect.arrayContaining(['A4', 'B4', 'C4', 'D4', 'E4', 'F4']));

  async function renameAll({ store, roomActions }: Phone, { suffix }: { suffix: string }) {
    for (const id of ids)
      store.dispatch(roomActions.updateRoom({ ...createRoom(id), name: `${id}${suffix}` }));
    const newNames = ids.map((id) => `${id}${suffix}`);
    await expect.poll(phone.rooms).toEqual(expect.arrayContaining(newNames));
    await expect.poll(otherPhone.rooms).toEqual(expect.arrayContaining(newNames));
  }
});

it('undoes nothing if an old event is repeated', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  const events: unknown[] = [];
  phone.socket.on('syncSettings', (event: unknown) => events.push(event));
  otherPhone.addRoom('Cellar');
  await expect.poll(phone.rooms).toContain('Cellar');
  const [oldEvent] = events;
  phone.addRoom('Attic');
  await expect.poll(roomsInCloud).toContain('Attic');
  await untilSettled([phone, otherPhone]);

  events.length = 0;
  cloud.io.to(phone.socket.id!).emit('syncSettings', oldEvent);
  await expect.poll(() => events).not.toEqual([]);
  phone.addRoom('Loft');

  await expect.poll(roomsInCloud).toContain('Loft');
  expect(roomsInCloud()).toEqual(expect.arrayContaining(['Cellar', 'Attic']));
  await expect.poll(phone.rooms).toEqual(roomsInCloud());
  await expect.poll(otherPhone.rooms).toEqual(roomsInCloud());
});

it('uploads the home at most three times for a routine with sixty lamps', async () => {
  const lamps = await Promise.all(
    Array.from({ length: 60 }, (_, index) =>
      home.addDevice({
        name: `Lamp ${index}`,
        productId: '@tovra.lighting.rgb-cw-ww.e27',
        hardwareRevision: '3',
        firmwareVersion: 'V1.1.1.310',
      }),
    ),
  );
  const phone = await startPhone({ uploadRest: 2000, settling: 4000 });
  phone.connectDevices();
  for (const { deviceId } of lamps)
    await expect.poll(() => phone.connectionOf(deviceId)?.status).toBe('connected');
  await phone.untilRead();
  await untilSettled([phone]);

  cloud.journal.clear();
  const routine = wakeup(lamps.map(({ deviceId }) => deviceId));
  phone.store.dispatch(phone.routineActions.addRoutine(routine));
  phone.routineCommands.addRoutineToAllDevices(routine, []);

  for (const lamp of lamps) await expect.poll(() => lamp.slots).not.toEqual([]);
  await untilSettled([phone]);
  expect(cloud.journal.list('POST /settings').length).toBeLessThanOrEqual(3);
  expect(settingsInCloud().routines).toHaveLength(1);
});

it('shows rooms in the same order everywhere, even if they were created in the same second', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);

  for (const number of [1, 2, 3, 4, 5]) {
    phone.addRoom(`Room A${number}`);
    otherPhone.addRoom(`Room B${number}`);
    await sleep(100);
  }

  await untilSettled([phone, otherPhone]);
  expect(roomsInCloud()).toHaveLength(cloud.household.rooms.length + 10);
  expect(phone.rooms()).toEqual(roomsInCloud());
  expect(otherPhone.rooms()).toEqual(roomsInCloud());
});

it('keeps the position of an edited automation, even if the cloud notifies phones before it responds', async () => {
  const automations = ['Morning', 'Noon', 'Evening'].map(createAutomation);
  Object.assign(settingsInCloud(), { automations });
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  notifyBeforeResponding();

  await phone.saveAutomation('Noon', (stored) => ({ ...stored!, name: 'Lunch' }));

  await untilSettled([phone, otherPhone]);
  const automationsOn = ({ store }: Phone) => Object.values(store.getState().automations);
  for (const automations of [settingsInCloud().automations, automationsOn(phone), automationsOn(otherPhone)])
    expect(automations.map(({ name }) => name)).toEqual(['Morning', 'Lunch', 'Evening']);
});

/**
 * Returns how long a task takes, in milliseconds. Phones and cloud run in this process, so only its idle and computing
 * time counts, whatever else the machine does.
 */
async function measure(task: () => Promise<void>): Promise<number> {
  const loop = performance.eventLoopUtilization();
  const processor = process.cpuUsage();
  await task();
  const { user, system } = process.cpuUsage(processor);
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

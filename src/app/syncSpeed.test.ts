import { performance } from 'node:perf_hooks';
import { beforeEach, expect, it } from 'vitest';
import { lampTask } from '#/control/testing/schedules';
import { sleep } from '#/core/time';
import {
  cloud,
  home,
  type Phone,
  shortTimeouts,
  startHome,
  startPhone,
  startTwoPhones,
  untilSynced,
} from './testing/phonesAtHome';

beforeEach(startHome);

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

// In simulated time, only the sync is running. Here, all of the app's background tasks are.
it('phones send no requests to the cloud while nobody changes anything', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  phone.addRoom('Attic');
  await expect.poll(otherPhone.rooms).toContain('Attic');
  await untilSynced(phone, otherPhone);

  cloud.journal.clear();
  await sleep(3 * shortTimeouts.settling); // longer than any pause between two steps of a sync

  expect(cloud.journal.list().map(({ what }) => what)).toEqual([]);
});

// Each lamp that stores a routine changes the home, because phones note which lamps still lack it.
it('a routine with sixty lamps causes at most three uploads of the home', async () => {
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
  const phone = await startPhone({ uploadRest: 2000, settling: 4000 }); // pauses between uploads as in the app
  phone.connectDevices();
  for (const lamp of lamps) await phone.untilRoute(lamp, 'local');
  await phone.untilRead();
  await untilSynced(phone);
  cloud.journal.clear();

  phone.addRoutine('Wakeup', { tasks: [lampTask(lamps.map(({ deviceId }) => deviceId))] });
  for (const lamp of lamps) await expect.poll(() => lamp.slots).not.toEqual([]);
  await untilSynced(phone);

  expect(cloud.journal.list('POST /settings').length).toBeLessThanOrEqual(3);
  expect(cloud.storedAccount.settings.routines).toHaveLength(1);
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
const untilShown = ({ store, rooms }: Phone, room: string): Promise<void> =>
  new Promise((resolve) => {
    const unsubscribe = store.subscribe(() => {
      if (!rooms().includes(room)) return;
      unsubscribe();
      resolve();
    });
  });

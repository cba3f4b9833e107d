import { performance } from 'node:perf_hooks';
import { beforeEach, expect, it } from 'vitest';
import {
  cloud,
  type Phone,
  shortTimeouts,
  startHome,
  startTwoPhones,
  untilSynced,
} from './testing/phonesAtHome';

beforeEach(startHome);

// Simulated time only contains the app's pauses. This test also fails if connections or calculations are slow.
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

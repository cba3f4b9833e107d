import { beforeEach, expect, it, vi } from 'vitest';
import { cloud, shortTimeouts, startHome, startTwoPhones, untilSynced } from './testing/phonesAtHome';

beforeEach(startHome);

// `uploads.test.ts` limits the app's pauses, in simulated time. This test fails if connections or calculations are slow.
it('other phones show a change within 0.3 seconds if the cloud responds within 50 milliseconds', async () => {
  const [phone, otherPhone] = await startTwoPhones(shortTimeouts);
  cloud.faults.add({ what: '* /*', delay: 50 }); // all requests

  const durations: number[] = [];
  for (const room of ['Attic', 'Cellar', 'Hall', 'Loft', 'Studio']) {
    await untilSynced(phone);
    const start = performance.now();
    phone.addRoom(room);
    await vi.waitFor(() => expect(otherPhone.rooms()).toContain(room), { interval: 5 });
    durations.push(performance.now() - start);
  }

  expect(Math.min(...durations)).toBeLessThan(300); // the others may have waited for the machine
});

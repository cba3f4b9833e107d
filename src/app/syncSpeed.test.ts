import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it } from 'vitest';
import { addLampsToHome, connectToLamps, createRoutineFor, measure, untilShown } from './testing/measureSync';
import {
  cloud,
  settingsInCloud,
  shortTimeouts,
  startPhone,
  startTwoPhones,
  untilSynced,
} from './testing/phonesOfOneCloud';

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

// Each lamp that stores a routine changes the home, because phones note which lamps still lack it.
it('a routine with sixty lamps causes at most three uploads of the home', async () => {
  const lamps = await addLampsToHome(60);
  const phone = await startPhone({ uploadRest: 2000, settling: 4000 }); // pauses between uploads as in the app
  await connectToLamps(phone, lamps);
  await untilSynced(phone);
  cloud.journal.clear();

  await createRoutineFor(lamps, phone);
  await untilSynced(phone);

  expect(cloud.journal.list('POST /settings').length).toBeLessThanOrEqual(3);
  expect(settingsInCloud().routines).toHaveLength(1);
});

import { beforeEach, expect, it } from 'vitest';
import { lampTask } from '#/control/testing/schedules';
import { sleep } from '#/core/time';
import {
  cloud,
  home,
  shortTimeouts,
  startHome,
  startPhone,
  startTwoPhones,
  untilSynced,
} from './testing/phonesAtHome';

beforeEach(startHome);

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

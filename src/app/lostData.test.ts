import { beforeEach, describe, it } from 'vitest';
import type { Routine } from '#/devices/schedules/routinesSlice';
import { withEmptyLists } from './testing/virtualHome/interceptRequests';
import { MINUTE, passTime, SECOND } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  cloud,
  expectEverywhere,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * The cloud has lost or damaged some of the home. The phones still have all of it, and must restore it.
 *
 * Alice, Bob and Carol share the home. Each list has three records, such as 'Room 1' to 'Room 3'.
 */
beforeEach(startSharedHome);

describe('if the cloud has lost data for good', () => {
  beforeEach(async () => {
    alice.renameRoom('Room 1', 'Hall'); // a change that phones have to restore, too
    await letPhonesSync();
  });

  it('a phone restores its rooms and devices with its next change', async () => {
    cloud.write(withEmptyLists(cloud.shared.settings));
    bob.reconnect(); // so that his phone reads the empty lists
    await passTime(3 * MINUTE); // It waits for two minutes, in case the lists come back.

    bob.renameRoom('Room 2', 'Bath');

    await expectEverywhere({
      rooms: ['Hall', 'Bath', 'Room 3'],
      devices: ['Lamp 1', 'Lamp 2', 'Lamp 3'],
    });
  });

  it('phones restore what has changed since the cloud’s last backup', async () => {
    const backup = structuredClone(cloud.shared.settings);
    for (const lamp of ['Lamp 4', 'Lamp 5', 'Lamp 6']) bob.setUpLamp(lamp);
    bob.renameRoom('Room 2', 'Bath');
    await letPhonesSync();

    cloud.write(backup); // The cloud returns to the old version.
    alice.reconnect(); // so that her phone reads it
    await passTime(30 * SECOND);

    await expectEverywhere({
      rooms: ['Hall', 'Bath', 'Room 3'],
      devices: ['Lamp 1', 'Lamp 2', 'Lamp 3', 'Lamp 4', 'Lamp 5', 'Lamp 6'],
    });
  });
});

it('a routine keeps its hour if the cloud returns it damaged for a while', async () => {
  alice.changeRoutine('Routine 1', { hour: 5 });
  await letPhonesSync();

  const repairRoutine1 = damageRoutine1InCloud();
  alice.reconnect(); // so that her phone reads the damaged routine
  await letPhonesSync();
  alice.changeRoutine('Routine 2', { hour: 6 }); // makes her phone save all routines
  await letPhonesSync();
  repairRoutine1();

  await expectEverywhere({
    routines: [
      { name: 'Routine 1', hour: 5 },
      { name: 'Routine 2', hour: 6 },
      { name: 'Routine 3', hour: 7 },
    ],
  });
});

/** Makes the routine unreadable. Returns a function that writes it to the cloud as it was before. */
function damageRoutine1InCloud(): () => void {
  const [routine1] = cloud.shared.settings.routines;
  const replaceWith = (routine: object) => {
    const [, ...others] = cloud.shared.settings.routines;
    cloud.write({ routines: [routine as Routine, ...others] });
  };
  replaceWith({ ...routine1!, tasks: 'unreadable' });
  return () => replaceWith(routine1!);
}

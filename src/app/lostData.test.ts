import { beforeEach, describe, it } from 'vitest';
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
    bob.reconnect();
    await passTime(3 * MINUTE); // For up to two minutes, his phone waits in case the lists come back.
    bob.renameRoom('Room 2', 'Bath'); // With this change, his phone saves the whole home.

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

it('a routine keeps its hour if it is damaged in the cloud for a while', async () => {
  alice.changeRoutine('Routine 1', { hour: 5 });
  await letPhonesSync();
  const [routine1, ...others] = cloud.shared.settings.routines as object[];

  const damagedRoutine1 = { ...routine1, tasks: 'unreadable' };
  cloud.write({ routines: [damagedRoutine1, ...others] });
  alice.reconnect(); // so that her phone reads the damaged routine
  await letPhonesSync();
  alice.changeRoutine('Routine 2', { hour: 6 }); // makes her phone save all routines
  await letPhonesSync();

  // The cloud repairs the routine, and keeps the others.
  const [, ...savedOthers] = cloud.shared.settings.routines;
  cloud.write({ routines: [routine1, ...savedOthers] });

  await expectEverywhere({
    routines: [
      { name: 'Routine 1', hour: 5 },
      { name: 'Routine 2', hour: 6 },
      { name: 'Routine 3', hour: 7 }, // as at first
    ],
  });
});

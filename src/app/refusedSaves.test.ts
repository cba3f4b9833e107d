import { beforeEach, it } from 'vitest';
import { MINUTE, passTime, SECOND } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  expectEverywhere,
  expectInCloud,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * The cloud refuses what a phone saves. The phone must save it later.
 *
 * Alice, Bob and Carol share the home. Each list has three records, such as 'Room 1' to 'Room 3'.
 */
beforeEach(startSharedHome);

it('refused changes are saved as soon as the cloud accepts them', async () => {
  alice.blockSaves();
  alice.changeRoutine('Routine 1', { isEnabled: false });
  alice.removeRoutine('Routine 2');
  await passTime(2 * MINUTE);

  alice.allowSaves();

  await expectEverywhere({
    routines: [
      { name: 'Routine 1', isEnabled: false },
      { name: 'Routine 3', isEnabled: true },
    ],
  });
});

// Phones always save all rooms. So if Bob's save arrives late, it removes the room that Alice has saved in the meantime.
it('Alice’s phone saves her new room again after a late save has removed it', async () => {
  carol.closeApp(); // so that her phone can't save the attic
  bob.renameRoom('Room 1', 'Hall');
  const lateSave = await bob.holdNext('save');
  alice.addRoom('Attic');
  await alice.untilSaved();
  await lateSave.arrive();
  expectInCloud({ rooms: ['Hall', 'Room 2', 'Room 3'] });
  bob.closeApp();

  alice.blockSaves();
  await passTime(30 * SECOND);
  alice.allowSaves();

  await expectEverywhere({ rooms: ['Attic', 'Hall', 'Room 2', 'Room 3'] });
});

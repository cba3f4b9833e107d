import { beforeEach, describe, expect, it } from 'vitest';
import { MINUTE, passTime, SECOND } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  cloud,
  expectEverywhere,
  expectInCloud,
  letPhonesSync,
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

// Phones always save the whole home, so a late save overwrites what others have saved in the meantime. Their phones then
// have to save it again.
it('a new room that a late save has overwritten is saved again once the cloud accepts it', async () => {
  bob.renameRoom('Room 1', 'Hall');
  const lateSave = await bob.holdNext('save'); // contains the new name, but not the attic
  alice.addRoom('Attic');
  await alice.untilSaved();
  await lateSave.arrive();
  expectInCloud({ rooms: ['Hall', 'Room 2', 'Room 3'] }); // without the attic

  bob.closeApp(); // so that only Alice's phone can save the attic again
  carol.closeApp();
  alice.blockSaves();
  await passTime(30 * SECOND);
  alice.allowSaves();

  await expectEverywhere({ rooms: ['Attic', 'Hall', 'Room 2', 'Room 3'] });
});

// Phones also save the time of each record's last change, to find its latest version.
describe('if the cloud refuses the times of changes', () => {
  const getTimes = () => cloud.shared.settings.configuration.times;

  beforeEach(async () => {
    cloud.refusesTimes = true;
    alice.closeChannel(); // Otherwise, her phone would also send the times on this live channel.
    alice.renameRoom('Room 1', 'Hall');
    await letPhonesSync();
  });

  it('a change is saved without its time', () => {
    expectInCloud({ rooms: ['Hall', 'Room 2', 'Room 3'] });
    expect(getTimes()).toBeUndefined();
  });

  it('a phone saves times again with its first change after ten minutes', async () => {
    cloud.refusesTimes = false;
    alice.renameRoom('Room 2', 'Bath');
    await letPhonesSync();
    expect(getTimes()).toBeUndefined(); // too early

    await passTime(10 * MINUTE);
    alice.renameRoom('Hall', 'Attic');
    await letPhonesSync();

    expect(getTimes()).toHaveProperty('rooms');
  });
});

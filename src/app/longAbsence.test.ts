import { beforeEach, it } from 'vitest';
import { DAY, MINUTE, passTime, SECOND, untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  expectEverywhere,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * Phones remember for 60 days what was removed. After that, a phone that still has a removed room could take it for a new
 * one, and save it again.
 *
 * Alice, Bob and Carol share a home. Each list has three records, such as 'Room 1' to 'Room 3'.
 */
beforeEach(startSharedHome);

it('a phone that was away for 70 days brings back nothing that was removed in the meantime', async () => {
  // Alice changes three records. Later, her phone must not take these changes for unsaved ones.
  alice.renameRoom('Room 2', 'Old room');
  await untilDone(alice.changeEffect('Effect 1', { label: 'Old effect' }));
  await letPhonesSync();
  alice.receiveReport('Lamp 3'); // The phone stores what lamps report, so this changes the lamp's record.
  alice.closeApp();

  // Bob removes all three.
  bob.removeRoom('Old room');
  bob.removeDevice('Lamp 3');
  await untilDone(bob.removeEffect('Old effect'));
  await letPhonesSync();
  await closeAllAppsFor70Days();

  // Bob's phone has forgotten the removals by now, and saves the home without them.
  await bob.openApp();
  bob.renameRoom('Room 1', 'Hall');
  await letPhonesSync();

  // Alice's phone still has the old records.
  alice.setConditions({ readDelay: 1.5 * SECOND });
  await alice.openApp();
  bob.renameRoom('Room 3', 'Attic'); // reaches her phone before the delayed home from the cloud
  await letPhonesSync();
  await carol.openApp();

  await expectEverywhere({
    rooms: ['Hall', 'Attic'],
    effects: ['Effect 2', 'Effect 3'],
    devices: ['Lamp 1', 'Lamp 2'],
  });
});

it('a removal that the cloud has refused still reaches it 70 days later', async () => {
  alice.blockSaves();
  alice.removeRoom('Room 2');
  await passTime(MINUTE);
  await closeAllAppsFor70Days();

  await alice.openApp();
  alice.blockSaves(); // again, because the restarted app has a new connection to the cloud
  await passTime(MINUTE);
  alice.allowSaves();
  await bob.openApp();
  await carol.openApp();

  await expectEverywhere({ rooms: ['Room 1', 'Room 3'] });
});

async function closeAllAppsFor70Days(): Promise<void> {
  for (const user of [alice, bob, carol]) if (user.phone.isOpen) user.closeApp();
  await passTime(70 * DAY);
}

import { beforeEach, it } from 'vitest';
import { DAY, MINUTE, passTime, SECOND } from './testing/virtualHome/virtualTime';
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
  // Alice's phone was the last to change a room, an effect and a lamp.
  alice.renameRoom('Room 2', 'Bath');
  void alice.changeEffect('Effect 1', { label: 'Fire' });
  await letPhonesSync();
  alice.receiveReport('Lamp 3'); // with the lamp's current state
  alice.closeApp();

  // Bob removes all three. After 70 days, his phone has forgotten that, and saves the home without the removals.
  bob.removeRoom('Bath');
  void bob.removeEffect('Fire');
  bob.removeDevice('Lamp 3');
  await letPhonesSync();
  await closeAllAppsFor70Days();
  await bob.openApp();
  bob.renameRoom('Room 1', 'Hall');
  await letPhonesSync();

  // Alice's phone still has all three. Before it has read the home, it receives another change from Bob's phone.
  alice.setConditions({ readDelay: 1.5 * SECOND });
  await alice.openApp();
  bob.renameRoom('Room 3', 'Attic');
  await letPhonesSync();

  await expectEverywhere({
    rooms: ['Hall', 'Attic'],
    effects: ['Effect 2', 'Effect 3'],
    devices: ['Lamp 1', 'Lamp 2'],
  });
});

it('a removal that the cloud has refused is still saved 70 days later', async () => {
  alice.blockSaves();
  alice.removeRoom('Room 2');
  await passTime(MINUTE);
  await closeAllAppsFor70Days();

  await openAppWhileSavesAreRefused();
  await passTime(MINUTE);
  alice.allowSaves();

  await expectEverywhere({ rooms: ['Room 1', 'Room 3'] });
});

async function closeAllAppsFor70Days(): Promise<void> {
  for (const user of [alice, bob, carol]) if (user.phone.isOpen) user.closeApp();
  await passTime(70 * DAY);
}

async function openAppWhileSavesAreRefused(): Promise<void> {
  await alice.openApp();
  alice.blockSaves(); // also closes the live channel, which the app has just opened
}

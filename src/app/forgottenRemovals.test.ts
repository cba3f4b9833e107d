import { beforeEach, describe, expect, it } from 'vitest';
import { DAY, MINUTE, passTime, SECOND, untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  expectInTheEnd,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

// Phones forget after 60 days what has been removed. Here, Alice and the others open their apps only after 70 days.
beforeEach(() => startSharedHome());

// Only her phone still has the removed record, because her app was closed when Bob removed it.
describe('after 70 days, Alice’s phone does not bring back', () => {
  it('a room that Bob has removed', async () => {
    alice.addRoom('Attic');
    await letPhonesSync();
    alice.closeApp();
    bob.removeRoom('Attic');

    await letOthersForgetRemovals();
    await alice.reopenApp();

    await expectInTheEnd({ rooms: ['Room 1', 'Room 2', 'Room 3'] });
  });

  it('a room that Bob has removed, even if her app loads slowly', async () => {
    alice.renameRoom('Room 2', 'Office');
    await letPhonesSync();
    alice.closeApp();
    bob.removeRoom('Office');

    await letOthersForgetRemovals();
    alice.setConditions({ readDelay: 3 * SECOND }); // how long her phone waits for the home
    await alice.reopenApp();
    bob.renameRoom('Room 3', 'Bath');
    await passTime(SECOND);
    expect(alice.rooms()).toContain('Bath'); // Her phone is notified of this change before it gets the home.

    await expectInTheEnd({ rooms: ['Room 1', 'Bath'] });
  });

  it('an effect that Bob has removed', async () => {
    await untilDone(alice.addEffect('Fire'));
    await letPhonesSync();
    alice.closeApp();
    await untilDone(bob.removeEffect('Fire'));

    await letOthersForgetRemovals();
    await alice.reopenApp();

    await expectInTheEnd({ effects: ['Effect 1', 'Effect 2', 'Effect 3'] });
  });

  it('a lamp that Bob has removed', async () => {
    alice.receiveReport('Lamp 3'); // Her phone now has a newer version of the lamp than the cloud.
    alice.closeApp();
    bob.removeDevice('Lamp 3');

    await letOthersForgetRemovals();
    await alice.reopenApp();

    await expectInTheEnd({ devices: ['Lamp 1', 'Lamp 2'] });
  });
});

it('a removal that the cloud has refused is saved after 70 days', async () => {
  alice.blockSaves();
  alice.removeRoom('Room 2');
  await passTime(MINUTE);
  await closeAllAppsFor70Days();

  await alice.reopenApp();
  alice.blockSaves(); // This also closes the live channel that the app has just opened.
  await passTime(MINUTE); // Her phone reads the home, in which the room still exists.
  alice.allowSaves();

  await expectInTheEnd({ rooms: ['Room 1', 'Room 3'] });
});

async function closeAllAppsFor70Days(): Promise<void> {
  for (const user of [alice, bob, carol]) if (user.isOpen) user.closeApp();
  await passTime(70 * DAY);
}

/** Lets 70 days pass. Then Bob's phone saves the home, so that the cloud no longer knows what has been removed either. */
async function letOthersForgetRemovals(): Promise<void> {
  await letPhonesSync();
  await closeAllAppsFor70Days();
  await bob.reopenApp();
  bob.changeGroup('Group 1', { name: 'Sofa' }); // With any change, his phone saves the whole home.
  await letPhonesSync();
}

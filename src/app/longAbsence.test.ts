import { beforeEach, describe, it } from 'vitest';
import { letOthersForgetRemovals } from './testing/virtualHome/longAbsence';
import { untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  expectEverywhere,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

// Alice, Bob and Carol share a home. Each list has three records, such as 'Room 1' to 'Room 3'.
beforeEach(startSharedHome);

// Bob removes something while Alice's app is closed. When she opens it after 70 days, only her phone still has the
// removed record, and the others no longer know of the removal.
describe('after 70 days, Alice’s phone does not bring back', () => {
  it('a room that Bob has removed', async () => {
    alice.addRoom('Attic');
    await letPhonesSync();
    alice.closeApp();
    bob.removeRoom('Attic');

    await letOthersForgetRemovals();
    await alice.openApp();

    await expectEverywhere({ rooms: ['Room 1', 'Room 2', 'Room 3'] });
  });

  it('an effect that Bob has removed', async () => {
    await untilDone(alice.createEffect('Fire'));
    await letPhonesSync();
    alice.closeApp();
    await untilDone(bob.removeEffect('Fire'));

    await letOthersForgetRemovals();
    await alice.openApp();

    await expectEverywhere({ effects: ['Effect 1', 'Effect 2', 'Effect 3'] });
  });

  it('a lamp that Bob has removed', async () => {
    alice.receiveReport('Lamp 3'); // Her phone now has a newer version of the lamp than the cloud.
    alice.closeApp();
    bob.removeDevice('Lamp 3');

    await letOthersForgetRemovals();
    await alice.openApp();

    await expectEverywhere({ devices: ['Lamp 1', 'Lamp 2'] });
  });
});

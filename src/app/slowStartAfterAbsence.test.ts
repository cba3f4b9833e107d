import { beforeEach, describe, expect, it } from 'vitest';
import { closeAllAppsFor70Days, letOthersForgetRemovals } from './testing/virtualHome/longAbsence';
import { MINUTE, passTime, SECOND } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  expectEverywhere,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

// Alice, Bob and Carol share a home with the rooms 'Room 1' to 'Room 3'.
beforeEach(startSharedHome);

describe('when Alice opens her app after 70 days', () => {
  it('a room that Bob has removed does not return, even if her app loads slowly', async () => {
    alice.renameRoom('Room 2', 'Office');
    await letPhonesSync();
    alice.closeApp();
    bob.removeRoom('Office');
    await letOthersForgetRemovals(); // This takes 70 days. From now on, only Alice's phone knows the office.

    alice.setConditions({ readDelay: 3 * SECOND }); // how long her phone waits for the home
    await alice.openApp();
    bob.renameRoom('Room 3', 'Bath');
    await passTime(SECOND);
    expect(alice.rooms()).toContain('Bath'); // Her phone is notified of this change before it gets the home.

    await expectEverywhere({ rooms: ['Room 1', 'Bath'] });
  });

  it('a room that she has removed disappears, even if the cloud has refused the removal until now', async () => {
    alice.blockSaves();
    alice.removeRoom('Room 2');
    await passTime(MINUTE);
    await closeAllAppsFor70Days();

    await openAppWhileSavesAreBlocked();
    await passTime(MINUTE); // Her phone reads the home, in which the room still exists.
    alice.allowSaves();

    await expectEverywhere({ rooms: ['Room 1', 'Room 3'] });
  });

  async function openAppWhileSavesAreBlocked() {
    await alice.openApp();
    alice.blockSaves(); // This also closes the live channel that the app has just opened.
  }
});

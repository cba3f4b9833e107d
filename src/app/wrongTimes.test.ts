import { beforeEach, it } from 'vitest';
import { DAY, passTime, SECOND } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  cloud,
  expectEverywhere,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * Phones save the time of each change, and the latest change wins. If a clock was wrong, the cloud has times in the
 * future, but newer changes must still win.
 *
 * Alice, Bob and Carol share the home. Each list has three records, such as 'Room 1' to 'Room 3'.
 */
beforeEach(startSharedHome);

it.each([
  ['2097, which phones believe', Date.UTC(2097, 11, 31)],
  ['2099, which phones ignore', Date.UTC(2099, 11, 31, 23, 59, 59, 999)],
])('a room can be renamed, although the cloud dates its old name to the end of %s', async (_, time) => {
  setTimeOfName('Room 2', time); // Room 1 has no wrong time, for comparison
  alice.reconnect();
  await letPhonesSync();

  // Alice's phone starts again before it could save the new names. So it reads the old ones with their wrong time, and
  // must keep its own.
  alice.blockSaves();
  alice.renameRoom('Room 1', 'Hall');
  alice.renameRoom('Room 2', 'Bath');
  alice.closeApp();
  await alice.openApp();
  alice.allowSaves();

  await expectEverywhere({ rooms: ['Hall', 'Bath', 'Room 3'] });
});

/** Changes when a room was last renamed, according to the cloud. */
function setTimeOfName(room: string, time: number): void {
  const times = { rooms: { [room]: { parts: { name: time } } } };
  cloud.write({ configuration: { ...cloud.shared.settings.configuration, times } });
}

it('the later of two changes wins, although the home has times from a clock that was a month ahead', async () => {
  carol.setClockAhead(30 * DAY);
  await letPhonesSync();
  carol.renameRoom('Room 1', 'Hall');
  await letPhonesSync();
  carol.setClockAhead(0);

  // Alice renames the room three times, and Bob once, but last. Neither phone knows the other's changes. If phones only
  // counted changes from the wrong time on, Alice's third would win over Bob's first.
  alice.blockSaves();
  bob.blockSaves();
  alice.renameRoom('Room 2', 'Bath');
  alice.renameRoom('Bath', 'Shower');
  alice.renameRoom('Shower', 'Sauna');
  await passTime(5 * SECOND);
  bob.renameRoom('Room 2', 'Attic');

  await expectEverywhere({ rooms: ['Hall', 'Attic', 'Room 3'] });
});

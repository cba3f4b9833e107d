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
 * Phones save the time of each change, and the latest change wins. This must also work after a phone's clock was wrong.
 *
 * Alice, Bob and Carol share the home. Each list has three records, such as 'Room 1' to 'Room 3'.
 */
beforeEach(startSharedHome);

// Phones date a new name later than the old one, even if the old one has a wrong time. They ignore times from 2099 on,
// because these can only be wrong.
it.each([
  ['2097', Date.UTC(2097, 11, 31)],
  ['2099, which phones ignore', Date.UTC(2099, 11, 31, 23, 59, 59, 999)],
])('a room keeps its new name after a restart if the cloud dates the old name to %s', async (_, time) => {
  setTimeOfNameInCloud('Room 2', time);
  alice.reconnect(); // so that her phone reads this time
  await letPhonesSync();

  alice.blockSaves();
  alice.renameRoom('Room 1', 'Hall'); // for comparison: the old name of this room has no wrong time
  alice.renameRoom('Room 2', 'Bath');
  alice.closeApp();
  await alice.openApp(); // The app reads the old names from the cloud, but must keep the new ones.
  alice.allowSaves();

  await expectEverywhere({ rooms: ['Hall', 'Bath', 'Room 3'] });
});

// Phones date each change later than all changes that they know. After a change with a date in the next month, the number
// of changes would decide instead of their time: Alice's three names would win over Bob's later one.
it('the last new name of a room wins, although a phone’s clock was a month ahead before', async () => {
  carol.setClockAhead(30 * DAY);
  await letPhonesSync();
  carol.renameRoom('Room 1', 'Hall'); // must not be dated to the next month
  await letPhonesSync();
  carol.setClockAhead(0);

  alice.blockSaves();
  bob.blockSaves();
  alice.renameRoom('Room 2', 'Bath');
  alice.renameRoom('Bath', 'Shower');
  alice.renameRoom('Shower', 'Sauna');
  await passTime(5 * SECOND);
  bob.renameRoom('Room 2', 'Attic'); // the last new name
  alice.allowSaves();
  bob.allowSaves();

  await expectEverywhere({ rooms: ['Hall', 'Attic', 'Room 3'] });
});

/** Changes when a room was last renamed, according to the cloud. */
function setTimeOfNameInCloud(room: string, time: number): void {
  const times = { rooms: { [room]: { parts: { name: time } } } };
  cloud.write({ configuration: { ...cloud.shared.settings.configuration, times } });
}

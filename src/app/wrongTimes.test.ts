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
 * Alice, Bob and Carol share a home with 'Room 1', 'Room 2' and 'Room 3'.
 */
beforeEach(startSharedHome);

it.each([
  '2097-12-31T00:00:00.000Z',
  '2099-12-31T23:59:59.999Z', // Phones ignore times from 2099 on.
])('a new name wins over an old one that is dated %s', async (time) => {
  setTimeOfNameInCloud('Room 2', time);
  alice.reconnect(); // so that her phone reads this time
  await letPhonesSync();

  alice.blockSaves();
  alice.renameRoom('Room 2', 'Bath');
  alice.closeApp();
  await alice.openApp(); // Her phone reads the old name from the cloud.
  alice.allowSaves();

  await expectEverywhere({ rooms: ['Room 1', 'Bath', 'Room 3'] });
});

it('the latest name wins, even after Carol’s clock was a month ahead', async () => {
  carol.setClockAhead(30 * DAY);
  await letPhonesSync();
  carol.renameRoom('Room 1', 'Hall');
  await letPhonesSync();
  carol.setClockAhead(0);

  alice.blockSaves();
  bob.blockSaves();
  alice.renameRoom('Room 2', 'Bath');
  alice.renameRoom('Bath', 'Sauna'); // With wrong times, two changes would win over a single later one.
  await passTime(5 * SECOND);
  bob.renameRoom('Room 2', 'Attic');
  alice.allowSaves();
  bob.allowSaves();

  await expectEverywhere({ rooms: ['Hall', 'Attic', 'Room 3'] });
});

/** Changes when a room was last renamed, according to the cloud. */
function setTimeOfNameInCloud(room: string, time: string): void {
  const times = { rooms: { [room]: { parts: { name: Date.parse(time) } } } };
  cloud.write({ configuration: { ...cloud.shared.settings.configuration, times } });
}

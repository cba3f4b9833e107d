import { it } from 'vitest';
import { DAY, MINUTE, passTime, SECOND } from './testing/virtualHome/virtualTime';
import { alice, bob, carol, cloud, expectEverywhere } from './testing/virtualHome/virtualUsers';

/* Each change has a timestamp, and the latest change of a field wins, even if an earlier timestamp was wrong. */

it('keeps new changes, although an older one has a time at the end of the century', async () => {
  const times = { rooms: { 'Room 2': { parts: { name: Date.UTC(2100, 0) - 1 } } } };
  cloud.write({ configuration: { ...cloud.shared.settings.configuration, times } });
  alice.reconnect();
  await passTime(MINUTE);

  alice.blockSaves();
  alice.renameRoom('Room 1', 'Hall');
  alice.renameRoom('Room 2', 'Bath');
  alice.closeApp();
  await alice.openApp();

  await expectEverywhere({ rooms: ['Hall', 'Bath', 'Room 3'] });
});

it('keeps the later of two independent changes, although a phone’s clock was once a month ahead', async () => {
  carol.setClockAhead(30 * DAY);
  await passTime(MINUTE);
  carol.renameRoom('Room 1', 'Hall');
  await passTime(MINUTE);
  carol.setClockAhead(0);

  alice.blockSaves();
  bob.blockSaves();
  alice.renameRoom('Room 2', 'Bath');
  alice.renameRoom('Bath', 'Shower');
  alice.renameRoom('Shower', 'Sauna');
  await passTime(5 * SECOND);
  bob.renameRoom('Room 2', 'Attic');

  await expectEverywhere({ rooms: ['Hall', 'Attic', 'Room 3'] });
});

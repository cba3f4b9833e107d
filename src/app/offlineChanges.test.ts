import { expect, it } from 'vitest';
import { startOfflineUsers } from './testing/startOfflineUsers';
import { homeInCloud, homeOf } from './testing/wholeHome';

it('nothing is lost if three users change the same home offline', async () => {
  const users = await startOfflineUsers();

  await users.changeHome(); // Each user renames, moves, removes and creates things at random.
  await users.goOnline();

  // If two users have renamed the same thing, it may have either name.
  expect(users.findLostChanges()).toEqual([]);
  for (const phone of users.phones) expect(homeOf(phone)).toEqual(homeInCloud());
});

import { expect, it, vi } from 'vitest';
import {
  keysInCloud,
  keysOnDevices,
  schedulesAccordingToCloud,
  schedulesOnDevices,
} from './testing/randomHome/deviceSlots';
import { RandomUsers } from './testing/randomHome/RandomUsers';
import { homeInCloud, homeOf } from './testing/wholeHome';

vi.setConfig({ testTimeout: 240_000 }); // long enough for busy machines

// Whether the latest changes win is tested in simulated time, in `virtualHomes.test.ts`.
it('three phones and all lamps agree in the end, whatever has gone wrong in between', async () => {
  const users = new RandomUsers(); // A failed test prints what they did.
  await users.startPhones();

  users.makeCloudUnreliable(); // It is slow, and its responses are often outdated.
  // The users change rooms, lamps, routines, timers and other things at random.
  await users.changeHome({
    seconds: 35,
    offline: 0.2, // the chance that a phone can't reach the cloud for some seconds
    deadChannel: 0.2, // the chance that a phone isn't notified of the others' changes
    closedApp: 0.5, // the chance that a user closes the app, even while it saves
  });
  await users.endTroubles();

  await vi.waitFor(() => {
    for (const phone of users.phones) expect(homeOf(phone)).toEqual(homeInCloud());
    expect(schedulesOnDevices()).toEqual(schedulesAccordingToCloud());
    expect(keysOnDevices()).toEqual(keysInCloud());
  });
});

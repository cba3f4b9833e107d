import { beforeEach, describe, it } from 'vitest';
import { withEmptyLists } from './testing/virtualHome/interceptRequests';
import type { VirtualUser } from './testing/virtualHome/VirtualUser';
import { MINUTE, passTime } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  cloud,
  expectEverywhere,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

// Alice, Bob and Carol share a home. Each list has three records, such as 'Room 1' to 'Room 3'.
beforeEach(startSharedHome);

describe('if the cloud has lost data, phones restore', () => {
  it('all rooms and devices with the next change', async () => {
    alice.renameRoom('Room 1', 'Hall');
    await letPhonesSync();

    loseAllRecords();
    await untilPhoneNoticesLoss(bob);
    bob.renameRoom('Room 2', 'Bath');

    await expectEverywhere({
      rooms: ['Hall', 'Bath', 'Room 3'],
      devices: ['Lamp 1', 'Lamp 2', 'Lamp 3'],
    });
  });

  it('what has changed since the cloud’s last backup', async () => {
    alice.renameRoom('Room 1', 'Hall');
    await letPhonesSync();
    const backup = structuredClone(cloud.shared.settings);
    bob.renameRoom('Room 2', 'Bath');
    // These are three lamps, because phones handle it in a different way if more than two are missing.
    bob.setUpLamp('Lamp 4');
    bob.setUpLamp('Lamp 5');
    bob.setUpLamp('Lamp 6');
    await letPhonesSync();

    cloud.write(backup);
    await untilPhoneNoticesLoss(alice);

    await expectEverywhere({
      rooms: ['Hall', 'Bath', 'Room 3'],
      devices: ['Lamp 1', 'Lamp 2', 'Lamp 3', 'Lamp 4', 'Lamp 5', 'Lamp 6'],
    });
  });
});

const loseAllRecords = () => cloud.write(withEmptyLists(cloud.shared.settings));

/** Makes a phone read the home again. It then waits for a while, because the missing data may come back. */
async function untilPhoneNoticesLoss(user: VirtualUser) {
  user.reconnect();
  await passTime(3 * MINUTE);
}

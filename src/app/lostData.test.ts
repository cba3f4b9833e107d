import { beforeEach, describe, it } from 'vitest';
import { MINUTE, passTime } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  cloud,
  expectInTheEnd,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

// The cloud lacks records that phones still show. Phones wait for a while, in case the cloud's next response has them again.
// `missingEffects.test.ts` is about effects, which phones don't restore.
beforeEach(() => startSharedHome());

describe('if the cloud has lost data, phones restore', () => {
  it('all rooms and devices with the next change', async () => {
    alice.renameRoom('Room 1', 'Hall');
    await letPhonesSync();

    const empty = { devices: [], rooms: [], deviceGroups: [], routines: [], timers: [], automations: [] };
    Object.assign(cloud.storedAccount.settings, empty);
    bob.readAgain();
    await passTime(3 * MINUTE);
    bob.renameRoom('Room 2', 'Bath');

    await expectInTheEnd({
      rooms: ['Hall', 'Bath', 'Room 3'],
      devices: ['Lamp 1', 'Lamp 2', 'Lamp 3'],
    });
  });

  it('what has changed since the cloud’s last backup', async () => {
    alice.renameRoom('Room 1', 'Hall');
    await letPhonesSync();
    const backup = structuredClone(cloud.storedAccount.settings);
    bob.renameRoom('Room 2', 'Bath');
    // These are three lamps, because phones handle it in a different way if more than two are missing.
    bob.setUpLamp('Lamp 4');
    bob.setUpLamp('Lamp 5');
    bob.setUpLamp('Lamp 6');
    await letPhonesSync();

    cloud.storedAccount.settings = backup;
    alice.readAgain();
    await passTime(3 * MINUTE);

    await expectInTheEnd({
      rooms: ['Hall', 'Bath', 'Room 3'],
      devices: ['Lamp 1', 'Lamp 2', 'Lamp 3', 'Lamp 4', 'Lamp 5', 'Lamp 6'],
    });
  });
});

import { beforeEach, describe, expect, it } from 'vitest';
import { MINUTE, passTime, SECOND } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  cloud,
  expectInTheEnd,
  letPhonesSync,
  saveFirstTimes,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * The cloud lacks records that phones still show. Phones wait for two minutes, in case the cloud's next response has them
 * again. After that, they restore the home, but not the effects.
 */
beforeEach(() => startSharedHome());

describe('if the cloud has lost data, phones restore', () => {
  it('all rooms and devices with the next change', async () => {
    alice.renameRoom('Room 1', 'Hall');
    await letPhonesSync();

    const emptyLists = {
      devices: [],
      rooms: [],
      deviceGroups: [],
      routines: [],
      timers: [],
      automations: [],
    };
    Object.assign(cloud.storedAccount.settings, emptyLists);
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

describe('if the cloud suddenly has no effects, phones', () => {
  beforeEach(async () => {
    await saveFirstTimes();
    cloud.storedAccount.effects = [];
    for (const user of [alice, bob, carol]) user.readAgain();
  });

  it('still show them after 30 seconds', async () => {
    await passTime(30 * SECOND);

    expect(alice.effects()).toEqual(['Effect 1', 'Effect 2', 'Effect 3']);
    expect(bob.effects()).toEqual(['Effect 1', 'Effect 2', 'Effect 3']);
    expect(carol.effects()).toEqual(['Effect 1', 'Effect 2', 'Effect 3']);
  });

  it('show none after three minutes', async () => {
    await passTime(3 * MINUTE);

    expect(alice.effects()).toEqual([]);
    expect(bob.effects()).toEqual([]);
    expect(carol.effects()).toEqual([]);
    await expectInTheEnd({ effects: [] });
  });
});

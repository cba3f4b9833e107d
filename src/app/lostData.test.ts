import { beforeEach, describe, it } from 'vitest';
import type { Effect } from '#/devices/effects/effect';
import type { SettingsDocument } from '../../simulated-home/cloud/cloudData';
import { changeResponses, withEmptyLists } from './testing/virtualHome/interceptRequests';
import { MINUTE, passTime, SECOND, untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  cloud,
  expectEverywhere,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * The cloud loses some of the home, for a while or for good. The phones still have all of it, and must neither delete it
 * nor forget it.
 *
 * Alice, Bob and Carol share the home. Each list has three records, such as 'Room 1' to 'Room 3'.
 */
beforeEach(startSharedHome);

describe('if the cloud’s responses are incomplete for a while', () => {
  it('phones keep a lamp that is missing', async () => {
    alice.renameDevice('Lamp 2', 'Desk lamp');
    await letPhonesSync();

    const endTrouble = changeResponses(cloud, '/settings', (settings: SettingsDocument) => ({
      ...settings,
      devices: settings.devices.filter(({ name }) => name !== 'Desk lamp'),
    }));
    alice.reconnect();
    await passTime(10 * SECOND);
    endTrouble();

    await expectEverywhere({ devices: ['Lamp 1', 'Desk lamp', 'Lamp 3'] });
  });

  it('a phone that was away does not overwrite what others have changed', async () => {
    alice.renameRoom('Room 1', 'Hall');
    await letPhonesSync();
    alice.closeApp();
    bob.setUpLamp('Lamp 4');
    bob.renameRoom('Room 2', 'Bath');
    await letPhonesSync();

    const endTrouble = changeResponses(cloud, '/settings', withEmptyLists);
    await alice.openApp();
    await passTime(5 * SECOND);
    alice.renameRoom('Room 3', 'Attic');
    await passTime(5 * SECOND);
    endTrouble();

    await expectEverywhere({
      rooms: ['Hall', 'Bath', 'Attic'],
      devices: ['Lamp 1', 'Lamp 2', 'Lamp 3', 'Lamp 4'],
    });
  });

  it('phones keep all effects, even if a user tries to change one', async () => {
    await untilDone(alice.changeEffect('Effect 1', { label: 'Fire' }));
    await letPhonesSync();

    const endTrouble = changeResponses(cloud, '/effects', (): Effect[] => []);
    alice.reconnect();
    await passTime(SECOND);
    alice.changeEffect('Fire', { label: 'Water' }).catch(() => {}); // fails, because the cloud returns no effects
    await passTime(MINUTE);
    endTrouble();

    await expectEverywhere({ effects: ['Fire', 'Effect 2', 'Effect 3'] });
  });
});

it('a routine keeps its hour if the cloud damages it, and repairs it later', async () => {
  alice.changeRoutine('Routine 1', { hour: 5 });
  await letPhonesSync();
  const [routine1, ...others] = cloud.shared.settings.routines as object[];

  cloud.write({ routines: [{ ...routine1, tasks: 'unreadable' }, ...others] });
  alice.reconnect();
  await letPhonesSync();
  alice.changeRoutine('Routine 2', { hour: 6 }); // makes her phone save all routines, also the damaged one
  await letPhonesSync();
  cloud.write({ routines: [routine1, ...cloud.shared.settings.routines.slice(1)] });

  await expectEverywhere({
    routines: [
      { name: 'Routine 1', hour: 5 },
      { name: 'Routine 2', hour: 6 },
      { name: 'Routine 3', hour: 7 },
    ],
  });
});

describe('if the cloud has lost data for good', () => {
  beforeEach(async () => {
    alice.renameRoom('Room 1', 'Hall');
    await letPhonesSync();
  });

  it('a phone restores all lists', async () => {
    cloud.write(withEmptyLists(cloud.shared.settings));
    bob.reconnect();
    await passTime(3 * MINUTE); // until his phone accepts that the cloud has really lost them
    bob.renameRoom('Room 2', 'Bath');

    await expectEverywhere({
      rooms: ['Hall', 'Bath', 'Room 3'],
      devices: ['Lamp 1', 'Lamp 2', 'Lamp 3'],
    });
  });

  it('phones restore what has changed since the cloud’s last backup', async () => {
    const backup = structuredClone(cloud.shared.settings);
    for (const lamp of ['Lamp 4', 'Lamp 5', 'Lamp 6']) bob.setUpLamp(lamp);
    bob.renameRoom('Room 2', 'Bath');
    await letPhonesSync();

    cloud.write(backup);
    alice.reconnect();
    await passTime(30 * SECOND);

    await expectEverywhere({
      rooms: ['Hall', 'Bath', 'Room 3'],
      devices: ['Lamp 1', 'Lamp 2', 'Lamp 3', 'Lamp 4', 'Lamp 5', 'Lamp 6'],
    });
  });
});

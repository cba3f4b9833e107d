import { describe, it } from 'vitest';
import type { Effect } from '#/devices/effects/effect';
import type { SettingsDocument } from '../../simulated-home/cloud/cloudData';
import { changeResponses, withEmptyLists } from './testing/virtualHome/interceptRequests';
import { MINUTE, passTime, SECOND } from './testing/virtualHome/virtualTime';
import { alice, bob, cloud, expectEverywhere } from './testing/virtualHome/virtualUsers';

describe('while the cloud’s responses are incomplete', () => {
  it('keeps a lamp that they lack', async () => {
    alice.renameDevice('Lamp 2', 'Desk lamp');
    await passTime(MINUTE);

    const restoreResponses = changeResponses(cloud, '/settings', (settings: SettingsDocument) => ({
      ...settings,
      devices: settings.devices.filter(({ name }) => name !== 'Desk lamp'),
    }));
    alice.reconnect();
    await passTime(10 * SECOND);
    restoreResponses();

    await expectEverywhere({ devices: ['Lamp 1', 'Desk lamp', 'Lamp 3'] });
  });

  it('keeps what others have changed while the app was closed', async () => {
    alice.renameRoom('Room 1', 'Hall');
    await passTime(MINUTE);
    alice.closeApp();
    bob.setUpLamp('Lamp 4');
    bob.renameRoom('Room 2', 'Bath');
    await passTime(MINUTE);

    const restoreResponses = changeResponses(cloud, '/settings', withEmptyLists);
    await alice.openApp();
    await passTime(5 * SECOND);
    alice.renameRoom('Room 3', 'Attic');
    await passTime(5 * SECOND);
    restoreResponses();

    await expectEverywhere({
      rooms: ['Hall', 'Bath', 'Attic'],
      devices: ['Lamp 1', 'Lamp 2', 'Lamp 3', 'Lamp 4'],
    });
  });

  it('keeps all effects if one is changed in the meantime', async () => {
    void alice.changeEffect('Effect 1', { label: 'Fire' });
    await passTime(MINUTE);

    const restoreResponses = changeResponses(cloud, '/effects', (): Effect[] => []);
    alice.reconnect();
    await passTime(SECOND);
    alice.changeEffect('Fire', { label: 'Water' }).catch(() => {}); // fails, because the cloud returns no effects
    await passTime(MINUTE);
    restoreResponses();

    await expectEverywhere({ effects: ['Fire', 'Effect 2', 'Effect 3'] });
  });

  it('keeps the hour of a routine that is malformed for a while', async () => {
    alice.changeRoutine('Routine 1', { hour: 5 });
    await passTime(MINUTE);
    const [routine1, ...others] = cloud.shared.settings.routines as object[];

    cloud.write({ routines: [{ ...routine1, tasks: '' }, ...others] });
    alice.reconnect();
    await passTime(MINUTE);
    alice.changeRoutine('Routine 2', { hour: 6 });
    await passTime(MINUTE);
    cloud.write({ routines: [routine1, ...cloud.shared.settings.routines.slice(1)] });

    await expectEverywhere({
      routines: [
        { name: 'Routine 1', hour: 5 },
        { name: 'Routine 2', hour: 6 },
        { name: 'Routine 3', hour: 7 },
      ],
    });
  });
});

describe('if the cloud has lost data for good', () => {
  it('restores all lists from a phone', async () => {
    alice.renameRoom('Room 1', 'Hall');
    await passTime(MINUTE);

    cloud.write(withEmptyLists(cloud.shared.settings));
    bob.reconnect();
    await passTime(150 * SECOND); // until the phone accepts that the lists are really gone
    bob.renameRoom('Room 2', 'Bath');

    await expectEverywhere({
      rooms: ['Hall', 'Bath', 'Room 3'],
      devices: ['Lamp 1', 'Lamp 2', 'Lamp 3'],
    });
  });

  it('restores what is missing in a backup that the cloud has gone back to', async () => {
    alice.renameRoom('Room 1', 'Hall');
    await passTime(MINUTE);
    const backup = structuredClone(cloud.shared.settings);
    for (const lamp of ['Lamp 4', 'Lamp 5', 'Lamp 6']) bob.setUpLamp(lamp);
    bob.renameRoom('Room 2', 'Bath');
    await passTime(MINUTE);

    cloud.write(backup);
    alice.reconnect();
    await passTime(30 * SECOND);

    await expectEverywhere({
      rooms: ['Hall', 'Bath', 'Room 3'],
      devices: ['Lamp 1', 'Lamp 2', 'Lamp 3', 'Lamp 4', 'Lamp 5', 'Lamp 6'],
    });
  });
});

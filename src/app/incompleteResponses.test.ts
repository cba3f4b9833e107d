import { beforeEach, expect, it } from 'vitest';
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
 * The cloud still has the whole home, but some records are missing in its responses for a few seconds. Phones must not
 * take these records for removed.
 *
 * Alice, Bob and Carol share the home. Each list has three records, such as 'Room 1' to 'Room 3'.
 */
beforeEach(startSharedHome);

it('a lamp keeps its new name if the cloud’s responses lack it for ten seconds', async () => {
  alice.renameDevice('Lamp 2', 'Desk lamp');
  await letPhonesSync();

  const withoutDeskLamp = (settings: SettingsDocument) => ({
    ...settings,
    devices: settings.devices.filter(({ name }) => name !== 'Desk lamp'),
  });
  await whileCloudReturns('/settings', withoutDeskLamp, async () => {
    alice.reconnect(); // so that her phone reads the home again
    await passTime(10 * SECOND);
  });

  await expectEverywhere({ devices: ['Lamp 1', 'Desk lamp', 'Lamp 3'] });
});

it('no change is lost if the cloud returns an empty home when Alice opens her app', async () => {
  alice.renameRoom('Room 1', 'Alice’s hall');
  await letPhonesSync();
  alice.closeApp();
  bob.setUpLamp('Lamp 4');
  bob.renameRoom('Room 2', 'Bob’s bath');
  await letPhonesSync();

  await whileCloudReturns('/settings', withEmptyLists, async () => {
    await alice.openApp();
    await passTime(5 * SECOND);
    alice.renameRoom('Room 3', 'Alice’s attic'); // makes her phone save the whole home
    await passTime(5 * SECOND);
  });

  await expectEverywhere({
    rooms: ['Alice’s hall', 'Bob’s bath', 'Alice’s attic'],
    devices: ['Lamp 1', 'Lamp 2', 'Lamp 3', 'Lamp 4'],
  });
});

it('no effect is lost if a user tries to change one while the cloud’s responses lack them all', async () => {
  await untilDone(alice.changeEffect('Effect 1', { label: 'Fire' }));
  await letPhonesSync();

  const withoutEffects = (): Effect[] => [];
  await whileCloudReturns('/effects', withoutEffects, async () => {
    alice.reconnect(); // so that her phone reads the home again
    await passTime(SECOND);
    const change = alice.changeEffect('Fire', { label: 'Water' });
    await expect(untilDone(change)).rejects.toThrow("The cloud's response lacks some of the effects");
    await passTime(MINUTE);
  });

  await expectEverywhere({ effects: ['Fire', 'Effect 2', 'Effect 3'] });
});

/** Changes the cloud's responses for this path until the steps are done. */
async function whileCloudReturns(
  path: '/settings' | '/effects',
  change: (response: never) => unknown,
  takeSteps: () => Promise<void>,
): Promise<void> {
  const restoreResponses = changeResponses(cloud, path, change);
  await takeSteps();
  restoreResponses();
}

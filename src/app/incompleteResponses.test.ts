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

it('phones keep a missing lamp with its new name', async () => {
  alice.renameDevice('Lamp 2', 'Desk lamp');
  await letPhonesSync();

  const returnWholeHomeAgain = changeResponses(cloud, '/settings', (settings: SettingsDocument) => ({
    ...settings,
    devices: settings.devices.filter(({ name }) => name !== 'Desk lamp'),
  }));
  alice.reconnect(); // so that her phone reads the home again
  await passTime(10 * SECOND);
  returnWholeHomeAgain();

  await expectEverywhere({ devices: ['Lamp 1', 'Desk lamp', 'Lamp 3'] });
});

it('a phone that receives an empty home does not undo what others changed while its app was closed', async () => {
  alice.renameRoom('Room 1', 'Alice’s hall');
  await letPhonesSync();

  alice.closeApp(); // so that her phone doesn't know Bob's changes
  bob.setUpLamp('Lamp 4');
  bob.renameRoom('Room 2', 'Bob’s bath');
  await letPhonesSync();

  const returnWholeHomeAgain = changeResponses(cloud, '/settings', withEmptyLists);
  await alice.openApp();
  await passTime(5 * SECOND);
  alice.renameRoom('Room 3', 'Alice’s attic');
  await passTime(5 * SECOND);
  returnWholeHomeAgain();

  await expectEverywhere({
    rooms: ['Alice’s hall', 'Bob’s bath', 'Alice’s attic'],
    devices: ['Lamp 1', 'Lamp 2', 'Lamp 3', 'Lamp 4'],
  });
});

it('phones keep all effects, even if a user’s change fails because they are missing', async () => {
  // Alice's phone shows the effect that she has just changed, even while the responses lack it.
  await untilDone(alice.changeEffect('Effect 1', { label: 'Fire' }));
  await letPhonesSync();

  const returnAllEffectsAgain = changeResponses(cloud, '/effects', (): Effect[] => []);
  alice.reconnect(); // so that her phone reads the home again
  await passTime(SECOND);
  await expect(untilDone(alice.changeEffect('Fire', { label: 'Water' }))).rejects.toThrow(
    "The cloud's response lacks some of the effects",
  );
  await passTime(MINUTE);
  returnAllEffectsAgain();

  await expectEverywhere({ effects: ['Fire', 'Effect 2', 'Effect 3'] });
});

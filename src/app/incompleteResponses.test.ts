import { beforeEach, expect, it } from 'vitest';
import { leaveOutDevice, returnEmptyHome, returnNoEffects } from './testing/virtualHome/incompleteResponses';
import { MINUTE, passTime, SECOND, untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  expectEverywhere,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

// Alice, Bob and Carol share a home. Each list has three records, such as 'Room 1' to 'Room 3'. The cloud always has all
// of them, but sometimes returns only a part.
beforeEach(startSharedHome);

it('a lamp keeps its new name if the cloud’s responses lack it for ten seconds', async () => {
  alice.renameDevice('Lamp 2', 'Desk lamp');
  await letPhonesSync();

  const restoreResponses = leaveOutDevice('Desk lamp');
  alice.reconnect(); // Her phone then reads the home again, without the lamp.
  await passTime(10 * SECOND);
  restoreResponses();

  await expectEverywhere({ devices: ['Lamp 1', 'Desk lamp', 'Lamp 3'] });
});

it('a phone that receives an empty home does not save it in the cloud', async () => {
  alice.renameRoom('Room 1', 'Hall');
  await letPhonesSync();
  alice.closeApp();
  bob.renameRoom('Room 2', 'Bath');
  bob.setUpLamp('Lamp 4');
  await letPhonesSync();

  const restoreResponses = returnEmptyHome();
  await alice.openApp();
  await passTime(5 * SECOND);
  // With this change, Alice's phone saves its whole home. If it had accepted the empty one, all other records would be
  // lost.
  alice.renameRoom('Room 3', 'Attic');
  await passTime(5 * SECOND);
  restoreResponses();

  await expectEverywhere({
    rooms: ['Hall', 'Bath', 'Attic'],
    devices: ['Lamp 1', 'Lamp 2', 'Lamp 3', 'Lamp 4'],
  });
});

// Before a phone changes an effect, it reads all of them again. If it accepted the empty list, it would lose its effects.
it('an effect can’t be changed while the cloud returns an empty list of effects', async () => {
  await untilDone(alice.changeEffect('Effect 1', { label: 'Fire' }));
  await letPhonesSync();

  const restoreResponses = returnNoEffects();
  alice.reconnect(); // Her phone then reads the effects again.
  await passTime(SECOND);
  const change = alice.changeEffect('Fire', { label: 'Water' });
  await expect(untilDone(change)).rejects.toThrow("The cloud's response lacks some of the effects");
  await passTime(MINUTE);
  restoreResponses();

  await expectEverywhere({ effects: ['Fire', 'Effect 2', 'Effect 3'] });
});

import { beforeEach, describe, expect, it } from 'vitest';
import { musicSyncActions } from '#/devices/effects/musicSyncSlice';
import type { SettingsDocument } from '../../simulated-home/cloud/cloudData';
import { changeResponses, withEmptyLists } from './testing/virtualHome/interceptRequests';
import { MINUTE, passTime, SECOND, untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  cloud,
  countRequests,
  expectEverywhere,
  expectInCloud,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

// Alice, Bob and Carol share a home. Each list has three records, such as 'Room 1' to 'Room 3'. The cloud always has all
// of them, but sometimes returns only a part.
beforeEach(() => startSharedHome());

it('a lamp keeps its new name if the cloud’s responses lack it for ten seconds', async () => {
  alice.renameDevice('Lamp 2', 'Desk lamp');
  await letPhonesSync();

  const restoreResponses = changeResponses(cloud, '/settings', (settings) => ({
    ...settings,
    devices: settings.devices.filter(({ name }) => name !== 'Desk lamp'),
  }));
  alice.openChannel(); // Her phone then reads the home again, without the lamp.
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

  const restoreResponses = changeResponses(cloud, '/settings', withEmptyLists);
  await alice.reopenApp();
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

// If the phone took the missing lists for empty and saved them, their records would be lost.
describe('a phone that has just logged in', () => {
  beforeEach(async () => {
    alice.renameRoom('Room 1', 'Hall'); // The cloud now has the time of a change, so the home can't be empty.
    await letPhonesSync();
    bob.logOut();
  });

  it.each([
    ['with empty lists', withEmptyLists],
    ['without most lists', ({ configuration }: SettingsDocument) => ({ devices: [], configuration })],
  ])('does not overwrite a home that the cloud returns %s', async (_, change) => {
    const restoreResponses = changeResponses(cloud, '/settings', change);
    bob.logIn();
    bob.addRoom('Attic');
    await passTime(10 * SECOND); // After half a minute, his phone would believe the cloud.
    expectInCloud({ rooms: ['Hall', 'Room 2', 'Room 3'], devices: ['Lamp 1', 'Lamp 2', 'Lamp 3'] });

    restoreResponses();

    await expectEverywhere({
      rooms: ['Hall', 'Room 2', 'Room 3', 'Attic'],
      devices: ['Lamp 1', 'Lamp 2', 'Lamp 3'],
    });
  });

  it('does not overwrite the devices if the cloud returns only rooms', async () => {
    changeResponses(cloud, '/settings', () => ({ rooms: [] }));
    bob.logIn();
    bob.addRoom('Attic');
    await letPhonesSync();

    expectInCloud({ rooms: ['Attic'], devices: ['Lamp 1', 'Lamp 2', 'Lamp 3'] });
  });
});

describe('if the cloud leaves out lists,', () => {
  const leaveOut = (...without: string[]) =>
    alice.setConditions({ answerFormat: { isSparse: true, without } });

  // The cloud leaves out empty lists.
  it('a phone removes its groups, because another phone must have removed the last one', async () => {
    leaveOut();
    alice.closeChannel();
    for (const group of bob.groups()) bob.removeGroup(group);
    await letPhonesSync();
    expect(alice.groups()).toEqual(['Group 1', 'Group 2', 'Group 3']);

    alice.openChannel(); // Her phone then reads the home again.
    await passTime(SECOND);

    expect(alice.groups()).toEqual([]);
  });

  // A separate service stores the automations, so a response may lack them although they still exist.
  it('a phone keeps its automations', async () => {
    leaveOut('automations');

    alice.openChannel();
    await passTime(5 * MINUTE);

    expect(alice.automations()).toEqual(['Automation 1', 'Automation 2', 'Automation 3']);
  });

  it('a phone does not wait for ever for a response with its last change', async () => {
    leaveOut('configuration');
    alice.dispatch(musicSyncActions.setIsEnabled(false)); // is saved in the configuration
    await passTime(5 * MINUTE);

    expect(await countRequests(10 * MINUTE)).toBe(0);
  });
});

// Before a phone changes an effect, it reads all of them again. If it accepted the empty list, it would lose its effects.
it('an effect can’t be changed while the cloud returns an empty list of effects', async () => {
  await untilDone(alice.changeEffect('Effect 1', { label: 'Fire' }));
  await letPhonesSync();

  const restoreResponses = changeResponses(cloud, '/effects', () => []);
  alice.openChannel(); // Her phone then reads the effects again.
  await passTime(SECOND);
  const change = alice.changeEffect('Fire', { label: 'Water' });
  await expect(untilDone(change)).rejects.toThrow("The cloud's response lacks some of the effects");
  await passTime(MINUTE);
  restoreResponses();

  await expectEverywhere({ effects: ['Fire', 'Effect 2', 'Effect 3'] });
});

// Phones save all routines together. So a phone that can't read one of them could overwrite it when it saves another.
it('a routine that is unreadable for a while keeps its hour, even if a phone saves another one', async () => {
  alice.changeRoutine('Routine 1', { hour: 5 });
  await letPhonesSync();

  const [routine1, ...otherRoutines] = cloud.storedAccount.settings.routines;
  cloud.storedAccount.settings.routines = [{ ...routine1!, tasks: 'unreadable' }, ...otherRoutines];
  alice.openChannel(); // makes her phone read the home again
  await letPhonesSync();
  alice.changeRoutine('Routine 2', { hour: 8 });
  await letPhonesSync();
  cloud.storedAccount.settings.routines[0] = routine1!;

  await expectEverywhere({
    routines: [
      { name: 'Routine 1', hour: 5 },
      { name: 'Routine 2', hour: 8 },
      { name: 'Routine 3', hour: 6 },
    ],
  });
});

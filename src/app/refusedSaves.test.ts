import { beforeEach, describe, expect, it } from 'vitest';
import { findNamed } from './testing/findNamed';
import { createAutomation } from './testing/newRecords';
import { changeResponses, refuseSeparateSaves } from './testing/virtualHome/interceptRequests';
import { MINUTE, passTime, SECOND, untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  cloud,
  expectEverywhere,
  expectEverywhereNow,
  expectInCloud,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * The cloud refuses what a phone saves, or responds too late. A phone always saves the whole home at once, except for
 * automations and effects.
 *
 * Alice, Bob and Carol share the home. Each list has three records, such as 'Room 1' to 'Room 3'.
 */
beforeEach(startSharedHome);

it('refused changes are saved as soon as the cloud accepts them', async () => {
  alice.blockSaves();
  alice.changeRoutine('Routine 1', { isEnabled: false });
  alice.removeRoutine('Routine 2');
  await passTime(2 * MINUTE);

  alice.allowSaves();

  await expectEverywhere({
    routines: [
      { name: 'Routine 1', isEnabled: false },
      { name: 'Routine 3', isEnabled: true },
    ],
  });
});

it('a new room that got lost in the cloud is saved again, even if the cloud refuses that at first', async () => {
  await loseNewRoomInCloud('Attic');

  alice.blockSaves();
  await passTime(30 * SECOND);
  alice.allowSaves();

  await expectEverywhere({ rooms: ['Attic', 'Hall', 'Room 2', 'Room 3'] });
});

/** Alice adds a room. Then an older version of the home arrives from Bob's phone, and replaces the one with the room. */
async function loseNewRoomInCloud(name: string): Promise<void> {
  bob.renameRoom('Room 1', 'Hall');
  const olderVersion = await bob.holdNext('save');
  alice.addRoom(name);
  await alice.untilSaved();
  await olderVersion.arrive();
  expectInCloud({ rooms: ['Hall', 'Room 2', 'Room 3'] });
  bob.closeApp(); // so only Alice's phone still has the new room
  carol.closeApp();
}

// With the home, phones save the times of all changes, by which they find the latest version of each record.
describe('if the cloud refuses the times of changes', () => {
  const getTimes = () => cloud.shared.settings.configuration.times;

  beforeEach(async () => {
    cloud.refusesTimes = true;
    alice.closeChannel(); // on which her phone would also send the times
    alice.renameRoom('Room 1', 'Hall');
    await letPhonesSync();
  });

  it('a change is saved without its time', () => {
    expectInCloud({ rooms: ['Hall', 'Room 2', 'Room 3'] });
    expect(getTimes()).toBeUndefined();
  });

  it('the times are saved with the next change after ten minutes', async () => {
    cloud.refusesTimes = false;
    await passTime(10 * MINUTE);
    alice.renameRoom('Hall', 'Attic');
    await letPhonesSync();

    expect(getTimes()).toHaveProperty('rooms');
  });
});

it.each([
  ['only changes of automations and effects', () => refuseSeparateSaves(cloud)],
  ['all changes', () => alice.setConditions({ refusal: 503 })],
])('if the cloud refuses %s, a removed automation and a removed effect come back', async (_, refuse) => {
  refuse();

  const removals = [alice.removeAutomation('Automation 1'), alice.removeEffect('Effect 1')];
  await untilDone(Promise.allSettled(removals));
  await passTime(MINUTE);

  await expectEverywhere({
    automations: ['Automation 1', 'Automation 2', 'Automation 3'],
    effects: ['Effect 1', 'Effect 2', 'Effect 3'],
  });
});

it('if two users create an automation for the same trigger, only the one that the cloud accepts appears', async () => {
  const [lamp] = findNamed(cloud.shared.settings.rooms, 'Room 1').devices;
  const welcome = {
    ...createAutomation('Welcome'),
    triggers: [{ device: { entityInfo: [lamp], state: { power: true } } }],
  };

  const creations = [
    alice.createAutomation({ ...welcome, id: 'from Alice' } as never),
    bob.createAutomation({ ...welcome, id: 'from Bob' } as never),
  ];
  await untilDone(Promise.allSettled(creations));
  await passTime(10 * MINUTE);

  await expectEverywhere({ automations: ['Automation 1', 'Automation 2', 'Automation 3', 'Welcome'] });
});

it('a change that the cloud saves after the phone has stopped waiting appears on all phones', async () => {
  const renaming = alice.renameAutomation('Automation 1', 'Evening');
  const save = await alice.holdNext('save of the automations');
  await expect(untilDone(renaming)).rejects.toThrow('timeout of 11000 ms exceeded');

  await passTime(3 * SECOND);
  await save.arrive();
  await letPhonesSync();

  expectEverywhereNow({ automations: ['Evening', 'Automation 2', 'Automation 3'] });
});

// Each phone gives its new effect the next free number. If two phones choose the same one, the phone that saves later
// tries again with another number.
it('creating an effect fails if its number is taken and the cloud then goes down', async () => {
  const creation = alice.createEffect('Fire');
  const save = await alice.holdNext('save');
  await untilDone(bob.createEffect('Water')); // with the same number

  changeResponses(cloud, '/settings', () => 'nonsense'); // the cloud goes down
  await save.arrive();

  await expect(untilDone(creation)).rejects.toThrow('The response does not come from the cloud');
});

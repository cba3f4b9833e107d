import { beforeEach, expect, it } from 'vitest';
import { findNamed } from './testing/findNamed';
import { createAutomation } from './testing/newRecords';
import { changeResponses, refuseSeparateSaves } from './testing/virtualHome/interceptRequests';
import { MINUTE, passTime, SECOND, untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  cloud,
  expectEverywhere,
  expectEverywhereNow,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * Automations and effects are saved separately from the rest of the home. A phone shows a change only once the cloud has
 * saved it, and forgets the change if the cloud refuses it.
 *
 * Alice, Bob and Carol share the home. Each list has three records, such as 'Effect 1' to 'Effect 3'.
 * Time is simulated: `passTime` and `untilDone` let it pass.
 */
beforeEach(startSharedHome);

it.each([
  ['only changes of automations and effects', () => refuseSeparateSaves(cloud)],
  ['everything that the phone saves', () => alice.setConditions({ refusal: 503 })],
])('a removed automation and effect come back if the cloud refuses %s', async (_, refuse) => {
  refuse();

  const removals = [alice.removeAutomation('Automation 1'), alice.removeEffect('Effect 1')];
  await untilDone(Promise.allSettled(removals));
  await passTime(MINUTE);

  await expectEverywhere({
    automations: ['Automation 1', 'Automation 2', 'Automation 3'],
    effects: ['Effect 1', 'Effect 2', 'Effect 3'],
  });
});

// The cloud refuses an automation if another one has the same trigger.
it('if two users create an automation for the same trigger, only one of them appears', async () => {
  const [lamp] = findNamed(cloud.shared.settings.rooms, 'Room 1').devices;
  const lampIsOn = { deviceType: 'light', state: { status: 'on' as const } };
  const welcome = {
    ...createAutomation('Welcome'),
    triggers: [{ name: 'Lamp 1 is switched on', device: { entityInfo: [lamp!], service: lampIsOn } }],
  };

  const creations = [
    alice.createAutomation({ ...welcome, id: 'from Alice' }),
    bob.createAutomation({ ...welcome, id: 'from Bob' }),
  ];
  await untilDone(Promise.allSettled(creations));
  await passTime(10 * MINUTE);

  await expectEverywhere({ automations: ['Automation 1', 'Automation 2', 'Automation 3', 'Welcome'] });
});

it('a change that the cloud saves after the phone has stopped waiting appears on all phones', async () => {
  const renaming = alice.renameAutomation('Automation 1', 'Evening');
  const save = await alice.holdNext('save of the automations'); // sent, but kept from the cloud until `arrive`
  await expect(untilDone(renaming)).rejects.toThrow('timeout of 11000 ms exceeded');

  await passTime(3 * SECOND);
  await save.arrive();
  await letPhonesSync();

  // The phones must show the change without reading the home again, which `expectEverywhere` would make them do.
  expectEverywhereNow({ automations: ['Evening', 'Automation 2', 'Automation 3'] });
});

// Each new effect gets the next free number. If another phone has just taken this number, the phone reads the home to
// find another one.
it('a new effect whose number is taken can’t be saved if the phone can’t read the home', async () => {
  const creation = alice.createEffect('Fire');
  const save = await alice.holdNext('save'); // kept from the cloud until `arrive`
  await untilDone(bob.createEffect('Water')); // takes the same number

  changeResponses(cloud, '/settings', () => 'unreadable'); // the home is in the settings
  await save.arrive();

  await expect(untilDone(creation)).rejects.toThrow('The response does not come from the cloud');
});

import { beforeEach, expect, it } from 'vitest';
import { findNamed } from './testing/findNamed';
import { createAutomation } from './testing/newRecords';
import { refuseAutomationsAndEffects } from './testing/virtualHome/interceptRequests';
import { MINUTE, passTime, SECOND, untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  cloud,
  expectEverywhere as expectEverywhereAfterNextRead,
  expectEverywhereNow,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * Automations and effects are saved separately from the rest of the home. A phone shows a change only once the cloud has
 * saved it, and forgets the change if the cloud refuses it.
 *
 * Alice, Bob and Carol share the home. Each list has three records, such as 'Effect 1' to 'Effect 3'.
 */
beforeEach(startSharedHome);

it.each([
  ['changes of automations and effects', { refuse: () => refuseAutomationsAndEffects(cloud) }],
  ['everything that Alice’s phone saves', { refuse: () => alice.setConditions({ refusal: 503 }) }],
])('a removed automation and effect come back if the cloud refuses %s', async (_, { refuse }) => {
  refuse();

  const removals = [alice.removeAutomation('Automation 1'), alice.removeEffect('Effect 1')];
  await untilDone(Promise.allSettled(removals));
  await passTime(MINUTE);

  await expectEverywhereAfterNextRead({
    automations: ['Automation 1', 'Automation 2', 'Automation 3'],
    effects: ['Effect 1', 'Effect 2', 'Effect 3'],
  });
});

// The cloud refuses an automation if another one has the same trigger.
it('if two users create an automation for the same trigger, only one of them appears', async () => {
  const welcome = { ...createAutomation('Welcome'), triggers: [createLampTrigger()] };

  const creations = [
    alice.createAutomation({ ...welcome, id: 'from Alice' }),
    bob.createAutomation({ ...welcome, id: 'from Bob' }),
  ];
  await untilDone(Promise.allSettled(creations));
  await passTime(10 * MINUTE);

  await expectEverywhereAfterNextRead({
    automations: ['Automation 1', 'Automation 2', 'Automation 3', 'Welcome'],
  });
});

it('a change appears on all phones, even if it reaches the cloud after a timeout', async () => {
  const renaming = alice.renameAutomation('Automation 1', 'Evening');
  const save = await alice.holdNext('save of the automations'); // on its way to the cloud
  await expect(untilDone(renaming)).rejects.toThrow('timeout of 11000 ms exceeded');

  await passTime(3 * SECOND);
  await save.arrive();
  await letPhonesSync(); // without reading the home again

  expectEverywhereNow({ automations: ['Evening', 'Automation 2', 'Automation 3'] });
});

/** Creates a trigger that starts an automation when the lamp in 'Room 1' is switched on. */
function createLampTrigger() {
  const [lamp] = findNamed(cloud.shared.settings.rooms, 'Room 1').devices;
  const lampIsOn = { deviceType: 'light', state: { status: 'on' as const } };
  return { name: 'Lamp 1 is switched on', device: { entityInfo: [lamp!], service: lampIsOn } };
}

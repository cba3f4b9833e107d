/*
 * Three simulated phones share one cloud, and each test lets a save fail, collide or arrive late.
 * The helpers wait until a change is saved or refused, and the tests then compare the lists on the
 * phones and in the cloud by name.
 */
import { beforeEach, expect, it } from 'vitest';
import { refuseAutomationsAndEffects } from './testing/virtualHome/interceptRequests';
import {
  delayAutomations,
  untilRefused,
  untilSavedOrRefused,
  whenLampIsSwitchedOn,
} from './testing/virtualHome/separateSaves';
import { untilDone } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  cloud,
  expectEverywhere,
  expectInCloud,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

beforeEach(startSharedHome); // Alice, Bob and Carol share a home with three automations and three effects.

it.each([
  ['changes of automations and effects', { startRefusing: () => refuseAutomationsAndEffects(cloud) }],
  ['everything from Alice’s phone', { startRefusing: () => alice.setConditions({ refusal: 503 }) }],
])('nothing disappears from any phone if the cloud refuses %s', async (_, { startRefusing }) => {
  // Called only now, because the shared home has to be set up while the cloud still accepts
  // requests.
  startRefusing();

  await untilRefused(alice.removeAutomation('Automation 1'));
  await untilRefused(alice.removeEffect('Effect 1'));

  await expectEverywhere({
    automations: ['Automation 1', 'Automation 2', 'Automation 3'],
    effects: ['Effect 1', 'Effect 2', 'Effect 3'],
  });
});

it('the home gets only one of two automations that users create for the same event', async () => {
  // Either user may win. Both automations have the same name, so the expected list is the same in
  // both cases.
  await untilSavedOrRefused(
    alice.createAutomation(whenLampIsSwitchedOn({ id: 'from Alice', name: 'Welcome' })),
    bob.createAutomation(whenLampIsSwitchedOn({ id: 'from Bob', name: 'Welcome' })),
  );

  await expectEverywhere({ automations: ['Automation 1', 'Automation 2', 'Automation 3', 'Welcome'] });
});

it('a new name appears on all phones, even if it reaches the cloud after Alice has seen an error', async () => {
  // Alice's phone gives up after 11 seconds, so the cloud gets the new name about 3 seconds after
  // her error.
  delayAutomations({ seconds: 14 });

  const renaming = untilDone(alice.renameAutomation('Automation 1', 'Evening'));
  await expect(renaming).rejects.toThrow('timeout of 11000 ms exceeded');
  await letPhonesSync();

  // "Evening" takes the place of "Automation 1", so the late change has neither added a second
  // automation nor been undone.
  expectInCloud({ automations: ['Evening', 'Automation 2', 'Automation 3'] });
  expect(alice.automations()).toEqual(['Evening', 'Automation 2', 'Automation 3']);
  expect(bob.automations()).toEqual(['Evening', 'Automation 2', 'Automation 3']);
  expect(carol.automations()).toEqual(['Evening', 'Automation 2', 'Automation 3']);
});

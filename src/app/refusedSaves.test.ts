import { beforeEach, expect, it } from 'vitest';
import { interceptRequests } from './testing/virtualHome/interceptRequests';
import { MINUTE, passTime, untilDone } from './testing/virtualHome/virtualTime';
import { alice, cloud, expectEverywhere, startSharedHome } from './testing/virtualHome/virtualUsers';

/*
 * The cloud refuses what a phone saves.
 *
 * Alice, Bob and Carol share the home. Each list has three records, such as 'Room 1' to 'Room 3'.
 */
beforeEach(() => startSharedHome());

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

// Automations and effects are saved separately from the rest of the home. A phone shows a change only once the cloud has
// saved it. Otherwise, the user sees an error.
it.each([
  ['changes of automations and effects', { startRefusing: refuseAutomationsAndEffects }],
  ['everything from Alice’s phone', { startRefusing: () => alice.setConditions({ refusal: 503 }) }],
])('nothing disappears from any phone if the cloud refuses %s', async (_, { startRefusing }) => {
  startRefusing();

  const isAutomationRemoved = alice.removeAutomation('Automation 1').then(
    () => true,
    () => false,
  );
  expect(await untilDone(isAutomationRemoved)).toBe(false);
  const isEffectRemoved = alice.removeEffect('Effect 1').catch(() => false);
  expect(await untilDone(isEffectRemoved)).toBe(false);

  await expectEverywhere({
    automations: ['Automation 1', 'Automation 2', 'Automation 3'],
    effects: ['Effect 1', 'Effect 2', 'Effect 3'],
  });
});

function refuseAutomationsAndEffects(): void {
  interceptRequests(cloud, async ({ method, url, proceed, respond }) =>
    method !== 'GET' && /automation-service|effects/.test(url) ? respond({ status: 400 }) : proceed(),
  );
}

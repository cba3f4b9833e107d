import { createRandom } from '#/communication/managers/testing/createRandom';
import { changeResponses } from './interceptRequests';
import { SECOND, untilDone } from './virtualTime';
import { alice, bob, cloud, letPhonesSync } from './virtualUsers';

/** Returns the effects that the cloud has stored, such as '150 Effect 1', in the order of their numbers. */
export const numberedEffectsInCloud = (): string[] =>
  cloud.shared.effects.map(({ id, label }) => `${id} ${label}`).sort();

/**
 * Lets Alice create an effect. Her phone chooses a number for it at once, but the effect takes three seconds to reach
 * the cloud. The returned promise resolves once it is saved, and rejects if Alice sees an error.
 */
export function aliceCreatesEffectSlowly(label: string): Promise<unknown> {
  alice.setConditions({ saveDelay: 3 * SECOND });
  const saving = alice.createEffect(label);
  saving.catch(() => {}); // The test handles the error later.
  return saving;
}

/** Lets Bob create an effect and close the app. So his phone can't solve a conflict about the effect's number. */
export async function bobCreatesEffect(label: string): Promise<void> {
  await untilDone(bob.createEffect(label));
  bob.closeApp();
}

/** Closes Alice's app as soon as her effect is saved, so that her phone can't correct anything afterwards. */
export async function untilAliceHasSaved(saving: Promise<unknown>): Promise<void> {
  await untilDone(saving);
  alice.closeApp();
  await letPhonesSync();
}

/** Makes each request take up to five seconds to reach the cloud. The delays are the same in each run. */
export function letRequestsOvertakeEachOther(): void {
  const random = createRandom(1);
  cloud.getRequestDelay = () => 5 * SECOND * random();
}

/** Makes phones unable to understand the cloud's response when they read the home. */
export function makeHomeUnreadable(): void {
  changeResponses(cloud, '/settings', () => 'unreadable');
}

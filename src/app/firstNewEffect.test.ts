import { beforeEach, expect, it } from 'vitest';
import { DAY, passTime, SECOND } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  cloud,
  letPhonesSync,
  saveFirstTimes,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

/*
 * Bob removes all three effects, and then Alice creates one. If effects are missing, phones usually wait for two minutes,
 * in case the cloud's next response has them again. But Alice's phone must save her effect at once.
 */
beforeEach(startSharedHome);

async function removeAllEffects() {
  for (const label of ['Effect 1', 'Effect 2', 'Effect 3']) void bob.removeEffect(label);
  await letPhonesSync();
}

async function expectAliceCanCreateEffect() {
  void alice.createEffect('Fire');
  await passTime(SECOND);
  expect(alice.effects()).toEqual(['Fire']);
}

it('Alice can create an effect while her phone still shows the removed ones', async () => {
  await saveFirstTimes();
  alice.loseChannel(); // so that her phone isn't notified of the removals
  await removeAllEffects();
  expect(alice.effects()).toEqual(['Effect 1', 'Effect 2', 'Effect 3']);

  await expectAliceCanCreateEffect();
});

it('Alice can create an effect if the cloud drops the times of changes', async () => {
  cloud.dropsTimes = true;
  alice.loseChannel();
  await removeAllEffects();

  await expectAliceCanCreateEffect();
});

it('Alice can create an effect after nobody has used the home for 70 days', async () => {
  alice.closeApp();
  await removeAllEffects();
  bob.closeApp();
  carol.closeApp();
  await passTime(70 * DAY); // Phones forget removals after 60 days.
  await alice.openApp();

  await expectAliceCanCreateEffect();
});

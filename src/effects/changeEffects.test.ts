import { afterEach, beforeEach, expect, it } from 'vitest';
import { findFreeNumber } from '#/communication/cloud/sync/freeNumbers';
import { settingsSyncActions } from '#/communication/cloud/sync/settingsSyncSlice';
import { openTestHome, type TestHome } from '#/control/testing/openTestHome';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';
import { changeEffects } from './changeEffects';
import { effectsCloud } from './testing/effectsCloud';

// `changeEffects` saves or removes one of the user's effects in the cloud.

const fire: Effect = { id: 201, label: 'Fire', colors: ['#f00'], commands: 'p 500;' };

let home: TestHome;

beforeEach(() => {
  home = openTestHome();
  effectsCloud.latency = 100;
  effectsCloud.reset([]);
});
afterEach(() => home.close());

// With the same id, the second effect would replace the first one.
it('two effects that are created at the same time get different ids', async () => {
  const created = [createEffect('Fire'), createEffect('Ice')];
  await home.pass(1000);

  expect(await Promise.all(created)).toEqual([true, true]);
  const [first, second] = effectsCloud.effects;
  expect(effectsCloud.effects).toMatchObject([{ label: 'Fire' }, { label: 'Ice' }]);
  expect(first?.id).not.toBe(second?.id);
});

it('removing an effect succeeds if another phone has just removed it', async () => {
  home.store.dispatch(effectActions.setEffects([fire])); // The cloud no longer has it, and would refuse to remove it.
  reportRemovalByOtherPhone(fire);

  const isRemoved = changeEffects(effectsCloud.api, () => fire.id);
  await home.pass(1000);

  expect(await isRemoved).toBe(true);
});

function createEffect(label: string) {
  const chooseEffect = () => ({ ...fire, id: findFreeNumber('effects'), label });
  return changeEffects(effectsCloud.api, chooseEffect);
}

/** The cloud reports removals before it sends the list of effects. */
function reportRemovalByOtherPhone({ id }: Effect) {
  // A removal also names the time at which the effect was created, because a newer effect may have the same id.
  const unknownCreationTime = 0;
  const times = { [id]: { removed: { [unknownCreationTime]: Date.now() } } };
  home.store.dispatch(settingsSyncActions.noteReceived({ name: 'effects', times, unsaved: {} }));
}

import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { findFreeNumber } from '#/communication/cloud/sync/freeNumbers';
import { settingsSyncActions } from '#/communication/cloud/sync/settingsSyncSlice';
import { routineCommands } from '#/control/routines/routineCommands';
import { openTestHome, type TestDevice, type TestHome } from '#/control/testing/openTestHome';
import { createWakeupRoutine, lampTask, wakeupRoutineCommands } from '#/control/testing/schedules';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';
import { type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { changeEffects } from './changeEffects';
import { effectsCloud } from './testing/effectsCloud';

/*
 * `changeEffects` saves or removes one of the user's effects in the cloud. Routines that play the effect are stored on
 * lamps, so these lamps are updated afterwards.
 */

const fire: Effect = { id: 201, label: 'Fire', colors: ['#f00'], commands: 'p 500;' };

let home: TestHome;

beforeEach(() => {
  home = openTestHome();
  effectsCloud.latency = 100;
});
afterEach(() => home.close());

// With the same id, the second effect would replace the first one in the cloud. So the app chooses the second id only
// after it has saved the first effect.
it('two effects that are created at the same time get different ids', async () => {
  effectsCloud.reset([]);

  const created = [createEffect('Fire'), createEffect('Ice')];
  await home.pass(1000);

  expect(await Promise.all(created)).toEqual([true, true]);
  const [first, second] = effectsCloud.effects;
  expect(effectsCloud.effects).toMatchObject([{ label: 'Fire' }, { label: 'Ice' }]);
  expect(first?.id).not.toBe(second?.id);
});

it('removing an effect succeeds if another phone has just removed it', async () => {
  home.store.dispatch(effectActions.setEffects([fire])); // this phone still has the effect
  effectsCloud.reset([]); // the cloud doesn't, and would refuse to remove it again
  reportRemovalByOtherPhone(fire);

  expect(await removeFire()).toBe(true);
});

describe('a routine that plays an effect on one of its two lamps', () => {
  const routine: Routine = {
    ...createWakeupRoutine([]),
    tasks: [playOn('playing lamp', fire), lampTask(['other lamp'])],
  };

  let playingLamp: TestDevice;
  let otherLamp: TestDevice;
  const storedOnPlayingLamp = () => playingLamp.stored[routine.id];

  beforeEach(async () => {
    effectsCloud.reset([fire]);
    home.store.dispatch(effectActions.setEffects([fire]));
    playingLamp = home.addDevice('playing lamp');
    otherLamp = home.addDevice('other lamp');
    await storeRoutineOnLamps();
    expect(storedOnPlayingLamp()).toContain(fire.commands);
  });

  it('plays the new version of the effect after a change', async () => {
    await changeCommandsOfFire('p 700;');
    expect(storedOnPlayingLamp()).toContain('p 700;');
  });

  it('switches the lamp on without an effect after the effect was removed', async () => {
    await removeFire();

    const routineWithoutEffect = wakeupRoutineCommands();
    expect(storedOnPlayingLamp()).toBe(routineWithoutEffect);
  });

  it.each([
    ['changes', () => changeCommandsOfFire('p 700;')],
    ['is removed', removeFire],
  ])('isn’t sent to the other lamp again when the effect %s', async (_, changeEffect) => {
    otherLamp.takeCommands(); // those that stored the routine

    await changeEffect();

    expect(otherLamp.takeCommands()).toEqual([]);
  });

  async function storeRoutineOnLamps() {
    home.store.dispatch(routineActions.updateRoutine(routine));
    routineCommands.addRoutineToAllDevices(routine, [fire]);
    await home.pass(1000);
  }
});

function createEffect(label: string) {
  const chooseEffect = () => ({ ...fire, id: findFreeNumber('effects'), label });
  return changeEffects(effectsCloud.api, chooseEffect);
}

/** Changes the effect, and waits until the lamps are up to date. */
async function changeCommandsOfFire(commands: string) {
  const isChanged = changeEffects(effectsCloud.api, () => ({ ...fire, commands }));
  await home.pass(1000);
  return isChanged;
}

/** Removes the effect, and waits until the lamps are up to date. */
async function removeFire() {
  const removal = fire.id; // an id instead of an effect removes the effect with this id
  const isRemoved = changeEffects(effectsCloud.api, () => removal);
  await home.pass(1000);
  return isRemoved;
}

/** Returns a task of a routine that plays an effect, which tasks call a scene. */
function playOn(lamp: string, effect: Effect): ScheduleTask {
  const task = lampTask([lamp]);
  return { ...task, lampTask: { ...task.lampTask!, sceneId: effect.id } };
}

/** Reports that another phone has just removed an effect. The cloud does this before it sends the list of effects. */
function reportRemovalByOtherPhone({ id }: Effect) {
  // A removal also names the time at which the effect was created, because a newer effect may have the same id.
  const unknownCreationTime = 0;
  const times = { [id]: { removed: { [unknownCreationTime]: Date.now() } } };
  home.store.dispatch(settingsSyncActions.noteReceived({ name: 'effects', times, unsaved: {} }));
}

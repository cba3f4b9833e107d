import { beforeEach, describe, expect, it } from 'vitest';
import { findFreeNumber } from '#/communication/cloud/sync/freeNumbers';
import { settingsSyncActions } from '#/communication/cloud/sync/settingsSyncSlice';
import { routineCommands } from '#/control/routines/routineCommands';
import { openTestHome, type TestDevice, type TestHome } from '#/control/testing/openTestHome';
import { createWakeupRoutine, lampTask, wakeupRoutineCommands } from '#/control/testing/schedules';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { changeEffects, type EffectPlan } from './changeEffects';
import { effectsCloud } from './testing/effectsCloud';

// `changeEffects` saves or removes one of the user's effects in the cloud.

const fire: Effect = { id: 150, label: 'Fire', colors: ['#f00'], commands: 'p 500;' };

let home: TestHome;

beforeEach(() => {
  home = openTestHome();
  effectsCloud.latency = 100;
  effectsCloud.reset([fire]);
  home.store.dispatch(effectActions.setEffects([fire]));
});

/** Changes an effect, and waits until the cloud and the lamps are up to date. */
async function change(plan: EffectPlan) {
  const isChanged = changeEffects(effectsCloud.api, plan);
  await home.pass(1000);
  expect({ isChanged: await isChanged }).toEqual({ isChanged: true });
}

// With the same id, the second effect would replace the first one.
it('two effects that are created at the same time get different ids', async () => {
  const create = (label: string) => change(() => ({ ...fire, id: findFreeNumber('effects'), label }));
  await Promise.all([create('Ice'), create('Snow')]);

  expect(effectsCloud.effects).toMatchObject([fire, { label: 'Ice' }, { label: 'Snow' }]);
  const [, ice, snow] = effectsCloud.effects;
  expect(ice!.id).not.toBe(snow!.id);
});

it('removing an effect succeeds if another phone has just removed it', async () => {
  effectsCloud.reset([]); // so the cloud would refuse to remove it
  // The cloud reports removals before it sends the list of effects. A removal also names the time at which the effect was
  // created, because a newer effect may have the same id.
  const unknownCreationTime = 0;
  const times = { [fire.id]: { removed: { [unknownCreationTime]: Date.now() } } };
  home.store.dispatch(settingsSyncActions.noteReceived({ name: 'effects', times, unsaved: {} }));

  const isChanged = changeEffects(effectsCloud.api, () => fire.id);
  await home.pass(1000);

  expect(await isChanged).toBe(true);
});

// Lamps store routines, including the commands of an effect. So they need the routine again if the effect changes.
describe('if the lamp plays the effect in a routine,', () => {
  let lamp: TestDevice;
  const playFire: ScheduleTask = {
    ...lampTask(['lamp']),
    lampTask: { power: true, brightness: 50, sceneId: fire.id },
  };

  beforeEach(() => {
    lamp = home.addDevice('lamp');
  });

  it('it stores the new commands when the effect changes', async () => {
    await storeRoutine(playFire);
    expect(lamp.stored[201]).toContain('p 500;');

    await change(() => ({ ...fire, commands: 'p 700;' }));

    expect(lamp.stored[201]).toContain('p 700;');
  });

  it('it stores the routine without the effect when the effect is removed', async () => {
    await storeRoutine(playFire);

    await change(() => fire.id);

    const commandsWithoutEffect = wakeupRoutineCommands();
    expect(lamp.stored[201]).toBe(commandsWithoutEffect);
  });

  it.each<[string, Effect | number]>([
    ['changes', { ...fire, commands: 'p 700;' }],
    ['is removed', fire.id],
  ])('no other lamp gets the routine again when the effect %s', async (_, newEffect) => {
    const otherLamp = home.addDevice('other lamp');
    await storeRoutine(playFire, lampTask(['other lamp']));
    lamp.takeCommands(); // those that stored the routine
    otherLamp.takeCommands();

    await change(() => newEffect);

    expect(lamp.takeCommands()).not.toEqual([]);
    expect(otherLamp.takeCommands()).toEqual([]);
  });

  /** Stores a wakeup routine with these tasks on the phone and on its lamps. */
  async function storeRoutine(...tasks: ScheduleTask[]) {
    const routine = { ...createWakeupRoutine(['lamp']), id: 201, tasks };
    home.store.dispatch(routineActions.updateRoutine(routine));
    routineCommands.addRoutineToAllDevices(routine, [fire]);
    await home.pass(1000);
  }
});

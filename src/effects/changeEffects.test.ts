import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { findFreeNumber } from '#/communication/cloud/sync/freeNumbers';
import { settingsSyncActions } from '#/communication/cloud/sync/settingsSyncSlice';
import { routineCommands } from '#/control/routines/routineCommands';
import { openTestHome, type TestDevice, type TestHome } from '#/control/testing/openTestHome';
import { lampTask, wakeup } from '#/control/testing/schedules';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { changeEffects } from './changeEffects';

const fire: Effect = { id: 201, label: 'Fire', colors: ['#f00'], commands: '' };

let home: TestHome;

beforeEach(() => {
  home = openTestHome();
});
afterEach(() => home.close());

it('gives different ids to two effects that are created at the same time', async () => {
  const cloud = createSlowCloud([]);
  const create = (label: string) =>
    changeEffects(cloud, () => ({ ...fire, id: findFreeNumber('effects'), label }));

  const created = [create('Fire'), create('Ice')];
  await home.pass(1000);

  expect(await Promise.all(created)).toEqual([true, true]);
  expect(cloud.list()).toMatchObject([{ label: 'Fire' }, { label: 'Ice' }]);
});

it('succeeds in removing an effect that another phone has just removed', async () => {
  home.store.dispatch(effectActions.setEffects([fire]));
  const removedByOtherPhone = { [fire.id]: { removed: { 0: Date.now() } } };
  home.store.dispatch(
    settingsSyncActions.noteReceived({ name: 'effects', times: removedByOtherPhone, unsaved: {} }),
  );

  const removed = changeEffects(createSlowCloud([]), () => fire.id);
  await home.pass(1000);

  expect(await removed).toBe(true);
});

describe('a routine with a scene for one of its lamps', () => {
  let lampWithScene: TestDevice;
  let otherLamp: TestDevice;
  let cloud: ReturnType<typeof createSlowCloud>;
  const sceneTask = lampTask(['lamp with scene']);
  const routine = wakeup([], {
    tasks: [
      { ...sceneTask, lampTask: { ...sceneTask.lampTask!, sceneId: fire.id } },
      lampTask(['other lamp']),
    ],
  });

  beforeEach(async () => {
    cloud = createSlowCloud([fire]);
    lampWithScene = home.addDevice('lamp with scene');
    otherLamp = home.addDevice('other lamp');
    home.store.dispatch(effectActions.setEffects([fire]));
    home.store.dispatch(routineActions.updateRoutine(routine));
    routineCommands.addRoutineToAllDevices(routine, [fire]);
    await home.pass(1000);
    otherLamp.takeCommands();
  });

  it('gets the new version of the scene', async () => {
    void changeEffects(cloud, () => ({ ...fire, commands: 'p 700;' }));
    await home.pass(1000);

    expect(lampWithScene.stored[routine.id]).toContain('p 700;');
    expect(otherLamp.takeCommands()).toEqual([]);
  });

  it('runs without the scene after its removal', async () => {
    void changeEffects(cloud, () => fire.id);
    await home.pass(1000);

    expect(lampWithScene.stored[routine.id]).toBe(otherLamp.stored[routine.id]);
    expect(otherLamp.takeCommands()).toEqual([]);
  });
});

/** Creates a cloud that takes a moment for each request, and refuses to delete effects that it doesn't have. */
function createSlowCloud(effects: readonly Effect[]) {
  const stored = new Map(effects.map((effect) => [effect.id, effect]));
  const latency = () => new Promise((resolve) => setTimeout(resolve, 100));
  return {
    list: () => [...stored.values()],
    async getEffects() {
      await latency();
      return [...stored.values()];
    },
    async addUpdateEffects(changed: readonly Effect[]) {
      await latency();
      for (const effect of changed) stored.set(effect.id, effect);
      return '';
    },
    async deleteEffects(ids: readonly number[]) {
      await latency();
      const refused = undefined;
      return ids.every((id) => stored.delete(id)) ? '' : refused;
    },
  };
}

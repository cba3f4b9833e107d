import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { findFreeNumber } from '#/communication/cloud/sync/freeNumbers';
import { settingsSyncActions } from '#/communication/cloud/sync/settingsSyncSlice';
import { routineState } from '#/control/routines/routineState';
import { openTestHome, type TestHome } from '#/control/testing/openTestHome';
import { lampTask, wakeup } from '#/control/testing/schedules';
import type { Effect } from '#/devices/effects/effect';
import { effectActions } from '#/devices/effects/effectsSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { changeEffects } from './changeEffects';

let home: TestHome;
beforeEach(() => {
  home = openTestHome();
});
afterEach(() => home.close());

const fire: Effect = { id: 201, label: 'Fire', colors: ['#f00'], commands: '' };

test('two effects created at the same time get different ids, and both are kept', async () => {
  const inCloud = new Map<number, Effect>();
  const answer = () => new Promise((resolve) => setTimeout(resolve, 100));
  const api = {
    getEffects: () => answer().then(() => [...inCloud.values()]),
    deleteEffects: vi.fn(),
    addUpdateEffects: async (effects: readonly Effect[]) => {
      await answer();
      for (const effect of effects) inCloud.set(effect.id, effect);
      return '';
    },
  };
  const make = (label: string) =>
    changeEffects(api, () => ({ ...fire, id: findFreeNumber('effects'), label }));
  const made = [make('One'), make('Two')];
  await home.pass(1000);
  expect(await Promise.all(made)).toEqual([true, true]);
  expect([...inCloud.values()].map(({ label }) => label)).toEqual(['One', 'Two']);
});

test('removing an effect that another phone has just removed succeeds', async () => {
  const api = { getEffects: async () => [], deleteEffects: vi.fn(), addUpdateEffects: vi.fn() };
  const times = { [fire.id]: { removed: { 0: Date.now() } } };
  home.store.dispatch(effectActions.setEffects([fire]));
  home.store.dispatch(settingsSyncActions.noteReceived({ name: 'effects', times, unsaved: {} }));
  expect(await changeEffects(api, () => fire.id)).toBe(true);
});

test('routines play the latest version of a scene, and run without it after its removal', async () => {
  const api = {
    getEffects: async () => [fire],
    deleteEffects: async () => '',
    addUpdateEffects: async () => '',
  };
  home.store.dispatch(effectActions.setEffects([fire]));
  const lamps = ['plays', 'shines'].map((id) => home.addDevice(id));
  const [plays, shines] = lamps.map(({ device: { localDeviceId } }) => lampTask([localDeviceId]));
  const routine = wakeup([], {
    tasks: [{ ...plays!, lampTask: { ...plays!.lampTask!, sceneId: fire.id } }, shines!],
  });
  home.store.dispatch(routineActions.updateRoutine(routine));
  routineState.addRoutineToAllDevices(routine, [fire]);
  await home.pass(1000);
  for (const lamp of lamps) lamp.takeCommands();
  await changeEffects(api, () => ({ ...fire, commands: 'p 700;' }));
  await home.pass(100);
  expect(lamps.map(({ stored }) => stored[routine.id])).toEqual([
    expect.stringContaining('p 700;'),
    expect.not.stringContaining('p 700;'),
  ]);
  await changeEffects(api, () => fire.id);
  await home.pass(100);
  expect(lamps[0]!.stored[routine.id]).toBe(lamps[1]!.stored[routine.id]);
  expect(lamps[1]!.takeCommands()).toEqual([]);
});

import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { effectActions, effectsSlice, scenes } from '#/devices/effects/effectsSlice';
import { automationsSlice } from '#/devices/schedules/automationsSlice';
import { type Routine, routineActions, routinesSlice } from '#/devices/schedules/routinesSlice';
import { timerActions, timersSlice } from '#/devices/schedules/timersSlice';
import { useDeviceStateStore } from '../../connections/deviceStateStore';
import { useCloudHealthCheckStore } from '../api/cloudHealthCheck';
import { findFreeNumber } from './freeNumbers';
import { settingsSyncActions, settingsSyncSlice } from './settingsSyncSlice';

beforeEach(() => {
  createTestStore([automationsSlice, effectsSlice, routinesSlice, settingsSyncSlice, timersSlice]);
});
afterEach(() => {
  useDeviceStateStore.getState().resetAllState();
  useCloudHealthCheckStore.getState().setIsConnected(true);
});

// Built-in scenes have the numbers up to 142 for lamps, and 200 to 205 for air purifiers.
describe('a new effect gets', () => {
  it('the first number after those of the built-in scenes', () => {
    expect(findFreeNumber('effects')).toBe(143);
    expect(findFreeNumber('scenarios')).toBe(206);
  });

  it('no number that another effect has, whether for lamps or for air purifiers', () => {
    addEffects({ from: 143, to: 206 });
    expect(findFreeNumber('effects')).toBe(207);
  });

  it('no number if none is free', () => {
    addEffects({ from: 200, to: 399 });
    expect(() => findFreeNumber('scenarios')).toThrow('Maximum number range exceeded');
  });

  it('no number that a routine still refers to', () => {
    dispatch(routineActions.setRoutines({ 201: createRoutineWithEffect(143) }));
    expect(findFreeNumber('effects')).toBe(144);
  });

  it('the number of a removed effect that a device is still playing only if no other is free', () => {
    const { updateDeviceState } = useDeviceStateStore.getState();
    updateDeviceState({ localDeviceId: 'lamp', state: { active_scene: '143' } });
    updateDeviceState({ localDeviceId: 'purifier', state: { active_scene: 206 } });
    updateDeviceState({ localDeviceId: 'vacuum', state: { cleaning: 'on' } });
    expect(findFreeNumber('effects')).toBe(144);
    expect(findFreeNumber('scenarios')).toBe(207);

    addEffects({ from: 144, to: 299 });
    expect(findFreeNumber('effects')).toBe(143);
  });
});

it('a new routine gets the first free number from 201', () => {
  expect(findFreeNumber('routines')).toBe(201);
  dispatch(routineActions.setRoutines({ 201: createRoutineWithEffect(143) }));
  expect(findFreeNumber('routines')).toBe(202);
});

describe('a new timer gets', () => {
  // Some phones and devices may not know of the removal yet.
  it('the number of a removed timer only if no other is free', () => {
    removeTimerOnOtherPhone(2);
    removeTimerOnThisPhone(1);
    expect(findFreeNumber('timers')).toBe(3);

    for (let id = 3; id <= 99; id++) addTimer(id);
    expect(findFreeNumber('timers')).toBe(1);
  });

  it('a random number while the cloud is down, so that two phones hardly ever choose the same', () => {
    useCloudHealthCheckStore.getState().setIsConnected(false);
    const free = [3, 50, 98, 99];
    for (let id = 2; id <= 99; id++) if (!free.includes(id)) addTimer(id);
    removeTimerOnThisPhone(1);

    const chosen = Array.from({ length: 400 }, () => findFreeNumber('timers'));

    expect(new Set(chosen)).toEqual(new Set(free));
    for (const id of free) expect(chosen.filter((number) => number === id).length).toBeGreaterThan(50);
  });
});

function addEffects({ from, to }: { from: number; to: number }) {
  const effects = [...scenes];
  for (let id = from; id <= to; id++) effects.push({ ...scenes[0]!, id });
  dispatch(effectActions.setEffects(effects));
}

function createRoutineWithEffect(sceneId: number): Routine {
  const lampTask = { power: true, brightness: 50, sceneId };
  const tasks = [{ name: '', devices: [], rooms: [], groups: [], lampTask }];
  const time = { dayOfWeek: [5], hour: 7, minute: 0 };
  return { id: 201, name: 'Friday', isEnabled: true, type: 'FIXED_TIME', ...time, tasks };
}

function addTimer(id: number) {
  dispatch(timerActions.addTimer({ id, name: 'Tea', duration: 60_000, tasks: [] }));
}

function removeTimerOnThisPhone(id: number) {
  dispatch(settingsSyncActions.noteOwnChanges({ timers: { [id]: { kind: 'removed', parts: {} } } }));
}

function removeTimerOnOtherPhone(id: number) {
  const times = { [id]: { removed: { 0: Date.now() } } };
  dispatch(settingsSyncActions.noteReceived({ name: 'timers', unsaved: {}, times }));
}

import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { effectActions, effectsSlice, scenes } from '#/devices/effects/effectsSlice';
import { automationsSlice } from '#/devices/schedules/automationsSlice';
import { routineActions, routinesSlice } from '#/devices/schedules/routinesSlice';
import { timerActions, timersSlice } from '#/devices/schedules/timersSlice';
import { useDeviceStateStore } from '../../connections/deviceStateStore';
import { useCloudHealthCheckStore } from '../api/cloudHealthCheck';
import { findFreeNumber } from './freeNumbers';
import { settingsSyncSlice } from './settingsSyncSlice';
import { removeTimerOnOtherPhone, removeTimerOnThisPhone } from './testing/removeTimer';

/*
 * Devices know effects, routines and timers only by their numbers:
 * - effects for lamps: 100 to 299, of which the built-in ones occupy 100 to 142,
 * - scenarios, which are effects for air purifiers: 200 to 399, of which the built-in ones occupy 200 to 205,
 * - routines: 201 to 299, and timers: 1 to 99.
 * The ranges of effects and scenarios overlap, but no number is used for both.
 */

beforeEach(() => {
  createTestStore([automationsSlice, effectsSlice, routinesSlice, settingsSyncSlice, timersSlice]);
});
afterEach(() => {
  useDeviceStateStore.getState().resetAllState();
  useCloudHealthCheckStore.getState().setIsConnected(true);
});

/** Adds effects with all numbers in this range to the built-in ones. */
function addEffects({ from, to }: { from: number; to: number }): void {
  const effects = [...scenes];
  for (let id = from; id <= to; id++) effects.push({ ...scenes[0]!, id });
  dispatch(effectActions.setEffects(effects));
}

/** Adds a routine with the number 201. */
function addRoutineWithEffect(sceneId: number): void {
  const lampTask = { power: true, brightness: 50, sceneId };
  const tasks = [{ name: '', devices: [], rooms: [], groups: [], lampTask }];
  const time = { dayOfWeek: [5], hour: 7, minute: 0 };
  const routine = { id: 201, name: 'Friday', isEnabled: true, type: 'FIXED_TIME' as const, ...time, tasks };
  dispatch(routineActions.setRoutines({ 201: routine }));
}

describe('a new effect gets', () => {
  it('the first number after the built-in ones', () => {
    expect(findFreeNumber('effects')).toBe(143);
    expect(findFreeNumber('scenarios')).toBe(206);
  });

  it('no number that another effect has', () => {
    addEffects({ from: 143, to: 206 });

    expect(findFreeNumber('effects')).toBe(207);
  });

  it('no number if all are taken', () => {
    addEffects({ from: 200, to: 399 }); // all numbers for scenarios

    expect(() => findFreeNumber('scenarios')).toThrow('Maximum number range exceeded');
  });

  it('no number that a routine still refers to', () => {
    addRoutineWithEffect(143);

    expect(findFreeNumber('effects')).toBe(144);
  });
});

// The new effect would be shown as playing if it had the same number.
describe('while a device is still playing a removed effect, a new one gets', () => {
  beforeEach(() => {
    // Lamps report the number as a text, and purifiers as a number.
    const { updateDeviceState } = useDeviceStateStore.getState();
    updateDeviceState({ localDeviceId: 'lamp', state: { active_scene: '143' } });
    updateDeviceState({ localDeviceId: 'purifier', state: { active_scene: 206 } });
    updateDeviceState({ localDeviceId: 'vacuum', state: { cleaning: 'on' } });
  });

  it('another number', () => {
    expect(findFreeNumber('effects')).toBe(144);
    expect(findFreeNumber('scenarios')).toBe(207);
  });

  it('the same number if no other is free', () => {
    addEffects({ from: 144, to: 299 }); // all other numbers for lamps

    expect(findFreeNumber('effects')).toBe(143);
  });
});

it('a new routine gets the first free number from 201', () => {
  expect(findFreeNumber('routines')).toBe(201);

  addRoutineWithEffect(143);
  expect(findFreeNumber('routines')).toBe(202);
});

describe('a new timer gets', () => {
  const LAST_NUMBER = 99;
  const addTimer = (id: number) =>
    dispatch(timerActions.addTimer({ id, name: 'Tea', duration: 60_000, tasks: [] }));

  // Some phones and devices may not know of the removal yet.
  it('the number of a timer that was just removed only if no other is free', () => {
    removeTimerOnOtherPhone(2);
    removeTimerOnThisPhone(1);
    expect(findFreeNumber('timers')).toBe(3);

    for (let id = 3; id <= LAST_NUMBER; id++) addTimer(id);
    expect(findFreeNumber('timers')).toBe(1);
  });

  // Otherwise, two phones would often choose the same one.
  it('a random number while the cloud is down', () => {
    useCloudHealthCheckStore.getState().setIsConnected(false);
    const free = [3, 50, 98, LAST_NUMBER];
    for (let id = 2; id <= LAST_NUMBER; id++) if (!free.includes(id)) addTimer(id);
    removeTimerOnThisPhone(1); // so 1 must not be chosen either

    const chosen = Array.from({ length: 400 }, () => findFreeNumber('timers'));

    expect(new Set(chosen)).toEqual(new Set(free));
    // On average, each of the four is chosen 100 times. Half of that is practically certain.
    for (const id of free) expect(chosen.filter((number) => number === id).length).toBeGreaterThan(50);
  });
});

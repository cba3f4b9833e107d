import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { dispatch } from '#/core/store/storeAccess';
import { scenes as builtInEffects, effectActions } from '#/devices/effects/effectsSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { timerActions } from '#/devices/schedules/timersSlice';
import { useDeviceStateStore } from '../../connections/deviceStateStore';
import type { DeviceState } from '../../messages/deviceState';
import { useCloudHealthCheckStore } from '../api/cloudHealthCheck';
import { createPhoneStore, removedAt } from '../testing/createPhoneStore';
import { applyCloudSettings } from './applySettings';
import { findFreeNumber } from './freeNumbers';

/*
 * Devices know effects, routines and timers only by their numbers. So each new one needs a number that is free.
 *
 *                                             built-in      new
 *     effects for lamps                       100 to 142    143 to 299
 *     effects for purifiers, or "scenarios"   200 to 205    206 to 399
 */

beforeEach(() => void createPhoneStore());
afterEach(() => {
  useDeviceStateStore.getState().resetAllState();
  useCloudHealthCheckStore.getState().setIsConnected(true);
});

describe('a new effect for lamps gets', () => {
  it('143 if it is the first one', () => {
    expect(findFreeNumber('effects')).toBe(143);
  });

  it('151 if other effects have 143 to 150', () => {
    addEffects({ from: 143, to: 150 });

    expect(findFreeNumber('effects')).toBe(151);
  });

  it('206 if other effects have 143 to 199, because 200 to 205 are built-in effects for purifiers', () => {
    addEffects({ from: 143, to: 199 });

    expect(findFreeNumber('effects')).toBe(206);
  });

  it('144 if a routine refers to a removed effect with 143, so that the routine doesn’t play the new one', () => {
    addRoutine({ id: 201, effect: 143 });

    expect(findFreeNumber('effects')).toBe(144);
  });
});

describe('a new effect for purifiers', () => {
  it('gets 206 if it is the first one', () => {
    expect(findFreeNumber('scenarios')).toBe(206);
  });

  it('gets no number if all up to 399 are taken', () => {
    addEffects({ from: 206, to: 399 });

    expect(() => findFreeNumber('scenarios')).toThrow('Maximum number range exceeded');
  });
});

// Devices report only the number of the effect. If a new effect had the same number, the app would show it as playing.
describe('the number of a removed effect that a device is still playing', () => {
  it('is not given to a new effect', () => {
    reportState('lamp', { active_scene: '143' });
    reportState('purifier', { active_scene: 206 }); // purifiers report a number, not a text
    reportState('vacuum', { cleaning: 'on' });

    expect(findFreeNumber('effects')).toBe(144);
    expect(findFreeNumber('scenarios')).toBe(207);
  });

  it('is given to a new effect if no other number up to 299 is free for lamps', () => {
    reportState('lamp', { active_scene: '143' });
    addEffects({ from: 144, to: 299 });

    expect(findFreeNumber('effects')).toBe(143);
  });
});

it('the first new routine gets 201, and the next one 202', () => {
  expect(findFreeNumber('routines')).toBe(201);

  addRoutine({ id: 201, effect: 100 });
  expect(findFreeNumber('routines')).toBe(202);
});

// Some phones and devices may not know of a removal yet, so the app keeps a note of each removed timer, and avoids its
// number.
describe('a new timer gets', () => {
  const LAST_NUMBER = 99;
  const addTimer = (id: number) =>
    dispatch(timerActions.addTimer({ id, name: 'Tea', duration: 60_000, tasks: [] }));

  beforeEach(() => {
    addTimer(1);
    dispatch(timerActions.deleteTimer(1));
  });

  it('the number of a timer that was just removed only if no other is free', () => {
    // Another phone has removed the timer 2.
    const times = { timers: { 2: removedAt(Date.now()) } };
    applyCloudSettings({ timers: [], configuration: { times } });
    expect(findFreeNumber('timers')).toBe(3);

    for (let id = 3; id <= LAST_NUMBER; id++) addTimer(id);
    expect(findFreeNumber('timers')).toBe(1); // the lower of the two
  });

  // Two phones that can't reach the cloud would otherwise often choose the same number.
  it('a random number while the cloud is down', () => {
    useCloudHealthCheckStore.getState().setIsConnected(false);
    const free = [3, 50, 98, LAST_NUMBER];
    for (let id = 2; id <= LAST_NUMBER; id++) if (!free.includes(id)) addTimer(id);

    const chosen = Array.from({ length: 100 }, () => findFreeNumber('timers'));

    expect(new Set(chosen)).toEqual(new Set(free));
  });
});

/** Adds an effect with each of these numbers to the built-in ones. */
function addEffects({ from, to }: { from: number; to: number }): void {
  const effects = [...builtInEffects];
  for (let id = from; id <= to; id++) effects.push({ ...builtInEffects[0]!, id });
  dispatch(effectActions.setEffects(effects));
}

/** Adds a routine that plays an effect on lamps. */
function addRoutine({ id, effect: sceneId }: { id: number; effect: number }): void {
  const lampTask = { power: true, brightness: 50, sceneId };
  const tasks = [{ name: '', devices: [], rooms: [], groups: [], lampTask }];
  const time = { dayOfWeek: [5], hour: 7, minute: 0 };
  const routine = { id, name: 'Friday', isEnabled: true, type: 'FIXED_TIME' as const, ...time, tasks };
  dispatch(routineActions.setRoutines({ [id]: routine }));
}

function reportState(localDeviceId: string, state: DeviceState): void {
  useDeviceStateStore.getState().updateDeviceState({ localDeviceId, state });
}

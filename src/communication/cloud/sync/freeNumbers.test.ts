import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { scenes as builtInEffects, effectActions, effectsSlice } from '#/devices/effects/effectsSlice';
import { automationsSlice } from '#/devices/schedules/automationsSlice';
import { routineActions, routinesSlice } from '#/devices/schedules/routinesSlice';
import { timersSlice } from '#/devices/schedules/timersSlice';
import { useDeviceStateStore } from '../../connections/deviceStateStore';
import { findFreeNumber } from './freeNumbers';
import { settingsSyncSlice } from './settingsSyncSlice';

/*
 * Devices know effects and routines only by their numbers. A new one gets the first free number of its range:
 *
 *                                              range        built-in
 *   effects for lamps                          100 to 299   100 to 142
 *   scenarios, the effects for air purifiers   200 to 399   200 to 205
 *   routines                                   201 to 299   none
 *
 * The ranges of effects and scenarios overlap, but no number is used for both.
 */

beforeEach(() => {
  createTestStore([automationsSlice, effectsSlice, routinesSlice, settingsSyncSlice, timersSlice]);
});
afterEach(() => useDeviceStateStore.getState().resetAllState());

/** Adds effects or scenarios with all numbers in this range. The built-in ones stay. */
function takeNumbers({ from, to }: { from: number; to: number }): void {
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

describe('a new effect or scenario gets', () => {
  it('the first number after the built-in effects (100 to 142) or scenarios (200 to 205)', () => {
    expect(findFreeNumber('effects')).toBe(143);
    expect(findFreeNumber('scenarios')).toBe(206);
  });

  it('no number of another effect', () => {
    takeNumbers({ from: 143, to: 150 });

    expect(findFreeNumber('effects')).toBe(151);
  });

  it('206 after 199, because built-in scenarios have the numbers 200 to 205', () => {
    takeNumbers({ from: 143, to: 199 });

    expect(findFreeNumber('effects')).toBe(206);
  });

  it('no number if all are taken', () => {
    takeNumbers({ from: 200, to: 399 }); // all numbers for scenarios

    expect(() => findFreeNumber('scenarios')).toThrow('Maximum number range exceeded');
  });

  // The routine would then play the new effect instead of the removed one.
  it('no number that a routine still refers to', () => {
    addRoutine({ id: 201, effect: 143 }); // the number of a removed effect

    expect(findFreeNumber('effects')).toBe(144);
  });
});

// If the new effect got the number of the removed one, the app would show the new one as playing.
describe('while a device is still playing a removed effect, a new one gets', () => {
  beforeEach(() => {
    // Devices report the number of the effect that they play as `active_scene`: lamps as a text, purifiers as a number.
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
    takeNumbers({ from: 144, to: 299 }); // all other numbers for lamps

    expect(findFreeNumber('effects')).toBe(143);
  });
});

it('a new routine gets the first free number from 201', () => {
  expect(findFreeNumber('routines')).toBe(201);

  addRoutine({ id: 201, effect: 100 });
  expect(findFreeNumber('routines')).toBe(202);
});

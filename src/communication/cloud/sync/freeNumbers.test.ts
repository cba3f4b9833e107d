import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { scenes as builtInEffects, effectActions, effectsSlice } from '#/devices/effects/effectsSlice';
import { automationsSlice } from '#/devices/schedules/automationsSlice';
import { routineActions, routinesSlice } from '#/devices/schedules/routinesSlice';
import { timersSlice } from '#/devices/schedules/timersSlice';
import { useDeviceStateStore } from '../../connections/deviceStateStore';
import type { DeviceState } from '../../messages/deviceState';
import { findFreeNumber } from './freeNumbers';
import { settingsSyncSlice } from './settingsSyncSlice';

// Devices know effects only by their numbers, and routines as well. So each new one needs a number that is free.

const numberForLampEffect = () => findFreeNumber('effects');
const numberForPurifierEffect = () => findFreeNumber('scenarios');
const numberForRoutine = () => findFreeNumber('routines');

beforeEach(() => {
  createTestStore([automationsSlice, effectsSlice, routinesSlice, settingsSyncSlice, timersSlice]);
});
afterEach(() => useDeviceStateStore.getState().resetAllState());

describe('a new effect for lamps gets', () => {
  it('143 if it is the first one, because the built-in effects have 100 to 142', () => {
    expect(numberForLampEffect()).toBe(143);
  });

  it('151 if other effects have 143 to 150', () => {
    addEffects({ from: 143, to: 150 });

    expect(numberForLampEffect()).toBe(151);
  });

  it('206 if other effects have 143 to 199, because built-in effects for purifiers have 200 to 205', () => {
    addEffects({ from: 143, to: 199 });

    expect(numberForLampEffect()).toBe(206);
  });

  it('144 if a routine refers to a removed effect with 143, so that the routine doesn’t play the new one', () => {
    addRoutine({ id: 201, effect: 143 });

    expect(numberForLampEffect()).toBe(144);
  });
});

describe('a new effect for purifiers', () => {
  it('gets 206 if it is the first one, because the built-in effects have 200 to 205', () => {
    expect(numberForPurifierEffect()).toBe(206);
  });

  it('gets no number if all up to 399 are taken', () => {
    addEffects({ from: 206, to: 399 });

    expect(numberForPurifierEffect).toThrow('Maximum number range exceeded');
  });
});

// Devices report only the number of the effect. If a new effect had the same number, the app would show it as playing.
describe('the number of a removed effect that a device is still playing', () => {
  it('is not given to a new effect', () => {
    lampPlaysEffect(143);
    purifierPlaysEffect(206);
    vacuumCleans();

    expect(numberForLampEffect()).toBe(144);
    expect(numberForPurifierEffect()).toBe(207);
  });

  it('is given to a new effect if no other number up to 299 is free for lamps', () => {
    lampPlaysEffect(143);
    addEffects({ from: 144, to: 299 });

    expect(numberForLampEffect()).toBe(143);
  });
});

it('the first new routine gets 201, and the next one 202', () => {
  expect(numberForRoutine()).toBe(201);

  addRoutine({ id: 201, effect: 100 });
  expect(numberForRoutine()).toBe(202);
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

// Lamps report the number as a text, and purifiers as a number.
const lampPlaysEffect = (effect: number) => reportState('lamp', { active_scene: String(effect) });
const purifierPlaysEffect = (effect: number) => reportState('purifier', { active_scene: effect });
const vacuumCleans = () => reportState('vacuum', { cleaning: 'on' });

function reportState(localDeviceId: string, state: DeviceState): void {
  useDeviceStateStore.getState().updateDeviceState({ localDeviceId, state });
}

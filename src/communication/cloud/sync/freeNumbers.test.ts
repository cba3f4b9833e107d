import { beforeEach, expect, it, onTestFinished } from 'vitest';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { effectActions, effectsSlice, scenes } from '#/devices/effects/effectsSlice';
import { automationsSlice } from '#/devices/schedules/automationsSlice';
import { routineActions, routinesSlice } from '#/devices/schedules/routinesSlice';
import { timerActions, timersSlice } from '#/devices/schedules/timersSlice';
import { useDeviceStateStore } from '../../connections/deviceStateStore';
import { useCloudHealthCheckStore } from '../api/cloudHealthCheck';
import { findFreeNumber } from './freeNumbers';
import { settingsSyncActions, settingsSyncSlice } from './settingsSyncSlice';

beforeEach(() => {
  createTestStore([automationsSlice, effectsSlice, routinesSlice, settingsSyncSlice, timersSlice]);
});

const take = (first: number, last: number) => {
  const ids = Array.from({ length: last - first + 1 }, (_, index) => first + index);
  dispatch(effectActions.setEffects([...scenes, ...ids.map((id) => ({ ...scenes[0]!, id }))]));
};

it('an effect gets the lowest number that neither lights nor air purifiers use', () => {
  expect([findFreeNumber('effects'), findFreeNumber('scenarios')]).toEqual([143, 206]);
  take(143, 206);
  expect(findFreeNumber('effects')).toBe(207);
  take(200, 399);
  expect(() => findFreeNumber('scenarios')).toThrow('Maximum number range exceeded');
});

it('an effect does not get a number that a routine still refers to', () => {
  const lampTask = { power: true, brightness: 50, sceneId: 143 };
  const task = { name: '', devices: [], rooms: [], groups: [], lampTask };
  const time = { dayOfWeek: [5], hour: 7, minute: 0 };
  dispatch(
    routineActions.setRoutines({
      201: { id: 201, name: 'Friday', isEnabled: true, type: 'FIXED_TIME', ...time, tasks: [task] },
    }),
  );
  expect(findFreeNumber('effects')).toBe(144);
  expect(findFreeNumber('routines')).toBe(202);
});

it('an effect does not get the number of a removed one that a device still plays, unless no other is free', () => {
  const { updateDeviceState, resetAllState } = useDeviceStateStore.getState();
  onTestFinished(resetAllState);
  updateDeviceState({ localDeviceId: 'lamp', state: { active_scene: '143' } });
  updateDeviceState({ localDeviceId: 'purifier', state: { active_scene: 206 } });
  updateDeviceState({ localDeviceId: 'vacuum', state: { cleaning: 'on' } });
  expect([findFreeNumber('effects'), findFreeNumber('scenarios')]).toEqual([144, 207]);
  take(144, 299);
  expect(findFreeNumber('effects')).toBe(143);
});

it('a removed timer’s number is not reused until all phones can know of the removal, unless no other is free', () => {
  const received = { 2: { removed: { 0: Date.now() } } };
  dispatch(settingsSyncActions.noteReceived({ name: 'timers', unsaved: {}, times: received }));
  dispatch(settingsSyncActions.noteOwnChanges({ timers: { 1: { kind: 'removed', parts: {} } } }));
  expect(findFreeNumber('timers')).toBe(3);
  for (let id = 3; id <= 99; id++)
    dispatch(timerActions.addTimer({ id, name: 'Tea', duration: 60_000, tasks: [] }));
  expect(findFreeNumber('timers')).toBe(1);
});

it('two phones without the cloud hardly ever give a new timer the same number', () => {
  const { setIsConnected } = useCloudHealthCheckStore.getState();
  setIsConnected(false);
  onTestFinished(() => setIsConnected(true));
  const free = [3, 50, 98, 99];
  for (let id = 2; id <= 99; id++)
    if (!free.includes(id)) dispatch(timerActions.addTimer({ id, name: 'Tea', duration: 60_000, tasks: [] }));
  // Timer 1 was just removed, so its number isn't reused yet.
  dispatch(settingsSyncActions.noteOwnChanges({ timers: { 1: { kind: 'removed', parts: {} } } }));
  const drawn = Array.from({ length: 400 }, () => findFreeNumber('timers'));
  expect([...new Set(drawn)].sort((a, b) => a - b)).toEqual(free);
  for (const id of free) expect(drawn.filter((number) => number === id).length).toBeGreaterThan(50);
});

import { afterEach, beforeEach, expect, it } from 'vitest';
import { roomActions } from '#/devices/roomsSlice';
import { getRoutines, routineActions } from '#/devices/schedules/routinesSlice';
import { getTimers, timerActions } from '#/devices/schedules/timersSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { removeRoom } from './removeRoom';
import { openTestHome, type TestHome } from './testing/openTestHome';
import { createTeaTimer, createWakeupRoutine, lampTask } from './testing/schedules';

// Routines and timers consist of tasks. A task is named after its rooms, and after lamps that are in none of them.

let home: TestHome;
beforeEach(() => {
  home = openTestHome();
  home.addDevice('spot', { name: 'Spot' });
  home.addDevice('stove-lamp', { name: 'Stove lamp' });
  addRoom({ id: 'hall', name: 'Hall', lamp: 'spot' });
  addRoom({ id: 'kitchen', name: 'Kitchen', lamp: 'stove-lamp' });
});
afterEach(() => home.close());

it('a removed room disappears, and the others stay', () => {
  removeRoom('hall');
  expect(home.store.getState().rooms.list).toMatchObject([{ id: 'kitchen' }]);
});

it('a routine keeps the lamp of a removed room', () => {
  const task = { ...lampTask(['spot']), rooms: ['hall'], name: 'Hall' };
  home.store.dispatch(routineActions.addRoutine(createWakeupRoutine([], { tasks: [task] })));

  removeRoom('hall');

  const [routine] = getRoutines(home.store.getState());
  expect(routine!.tasks).toEqual([{ ...task, rooms: [], name: 'Spot' }]);
});

it('a timer keeps the lamp of a removed room', () => {
  const task = { ...lampTask(['spot']), rooms: ['hall'], name: 'Hall' };
  home.store.dispatch(timerActions.addTimer(createTeaTimer([], { tasks: [task] })));

  removeRoom('hall');

  const [timer] = getTimers(home.store.getState());
  expect(timer!.tasks).toEqual([{ ...task, rooms: [], name: 'Spot' }]);
});

it('a task keeps its other room', () => {
  const task = { ...lampTask(['stove-lamp', 'spot']), rooms: ['kitchen', 'hall'], name: 'Kitchen, Hall' };
  home.store.dispatch(routineActions.addRoutine(createWakeupRoutine([], { tasks: [task] })));

  removeRoom('hall');

  const [routine] = getRoutines(home.store.getState());
  expect(routine!.tasks).toEqual([{ ...task, rooms: ['kitchen'], name: 'Kitchen, Spot' }]);
});

it('a task that doesn’t include the removed room keeps its name', () => {
  const withRoom = { ...lampTask(['spot']), rooms: ['hall'], name: 'Hall' };
  const withoutRoom = { ...lampTask(['spot']), name: 'Any name' };
  const tasks = [withRoom, withoutRoom];
  home.store.dispatch(routineActions.addRoutine(createWakeupRoutine([], { tasks })));

  removeRoom('hall');

  const [routine] = getRoutines(home.store.getState());
  expect(routine!.tasks[1]).toEqual(withoutRoom);
});

function addRoom({ id, name, lamp }: { id: string; name: string; lamp: string }): void {
  const devices = [createWhiteLamp(lamp)];
  home.store.dispatch(roomActions.addRoom({ id, name, icon: '', type: 'room', devices }));
}

import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { roomActions } from '#/devices/roomsSlice';
import { getRoutines, routineActions } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { getTimers, timerActions } from '#/devices/schedules/timersSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { removeDevice } from './removeDevice';
import { expectNoTraceOf } from './testing/expectNoTraceOf';
import { openTestHome, type TestHome } from './testing/openTestHome';
import { createTeaTimer, createWakeupRoutine, lampTask } from './testing/schedules';

// Routines and timers consist of tasks. A task has a list of lamps, and is named after them.

let home: TestHome;
beforeEach(() => {
  home = openTestHome();
  home.addDevice('old', { name: 'Old' });
  home.addDevice('other', { name: 'Other' });
});
afterEach(() => home.close());

describe('when the user removes a lamp,', () => {
  it('a routine keeps its other lamp', () => {
    const task = { ...lampTask(['old', 'other']), name: 'Old, Other' };
    const routine = createWakeupRoutine([], { tasks: [task] });
    home.store.dispatch(routineActions.addRoutine(routine));

    removeDevice(home.record('old'));

    const newTask = { ...lampTask(['other']), name: 'Other' };
    expect(getRoutines(home.store.getState())).toEqual([{ ...routine, tasks: [newTask] }]);
    expectNoTraceOf('old', home);
  });

  it('a routine without other lamps is removed', () => {
    home.store.dispatch(routineActions.addRoutine(createWakeupRoutine(['old'])));

    removeDevice(home.record('old'));

    expect(getRoutines(home.store.getState())).toEqual([]);
    expectNoTraceOf('old', home);
  });

  it('a timer with another lamp loses the lamp, but not the task for it', () => {
    const oldTask = { ...lampTask(['old']), name: 'Old' };
    const otherTask = { ...lampTask(['other']), name: 'Other' };
    const timer = createTeaTimer([], { tasks: [oldTask, otherTask] });
    home.store.dispatch(timerActions.addTimer(timer));

    removeDevice(home.record('old'));

    const emptyTask = { ...lampTask([]), name: '' };
    expect(getTimers(home.store.getState())).toEqual([{ ...timer, tasks: [emptyTask, otherTask] }]);
    expectNoTraceOf('old', home);
  });

  it('a timer without other lamps is removed', () => {
    home.store.dispatch(timerActions.addTimer(createTeaTimer(['old'])));

    removeDevice(home.record('old'));

    expect(getTimers(home.store.getState())).toEqual([]);
    expectNoTraceOf('old', home);
  });
});

describe('when the user removes the only lamp in the hall,', () => {
  beforeEach(() => {
    const devices = [createWhiteLamp('old')];
    home.store.dispatch(roomActions.addRoom({ id: 'hall', name: 'Hall', icon: '', type: 'room', devices }));
  });

  it('a task for the hall is named after the hall', () => {
    const taskForHall = { ...lampTask(['old']), rooms: ['hall'] };
    expect(removeOldLampFrom(taskForHall)).toMatchObject({ name: 'Hall' });
  });

  it('a task for the hall and two other lamps is named after all three', () => {
    home.addDevice('another', { name: 'Another' });
    const taskForHallAndLamps = { ...lampTask(['other', 'old', 'another']), rooms: ['hall'] };
    expect(removeOldLampFrom(taskForHallAndLamps)).toMatchObject({ name: 'Hall, Other, Another' });
  });

  /** Removes the old lamp while a routine has this task, and returns the new version of the task. */
  function removeOldLampFrom(task: ScheduleTask): ScheduleTask {
    const tasks = [task, lampTask(['other'])]; // a routine without any lamps would be removed
    home.store.dispatch(routineActions.addRoutine(createWakeupRoutine([], { tasks })));
    removeDevice(home.record('old'));
    return getRoutines(home.store.getState())[0]!.tasks[0]!;
  }
});

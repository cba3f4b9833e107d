import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { roomActions } from '#/devices/roomsSlice';
import { getRoutines, routineActions } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { getTimers, timerActions } from '#/devices/schedules/timersSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { removeDevice } from './removeDevice';
import { removeRoom } from './removeRoom';
import { openTestHome, type TestHome } from './testing/openTestHome';
import { createTeaTimer, createWakeupRoutine, lampTask } from './testing/schedules';

// Routines and timers consist of tasks. A task for a room also lists the lamps in that room. The app names each task
// after its rooms, and after the lamps that are in none of these rooms.

let home: TestHome;
beforeEach(() => {
  home = openTestHome();
  home.addDevice('sofa-lamp', { name: 'Sofa' });
  home.addDevice('desk-lamp', { name: 'Desk' });
  home.addDevice('window-lamp', { name: 'Window' });
  addRoom('lounge', 'Lounge', 'sofa-lamp');
  addRoom('study', 'Study', 'desk-lamp');
});
afterEach(() => home.close());

const deskTask = createTask('Desk', { lamps: ['desk-lamp'] });

describe('when the user removes the sofa lamp, a routine', () => {
  it('for two lamps keeps the other lamp', () => {
    addRoutine(createTask('Sofa, Desk', { lamps: ['sofa-lamp', 'desk-lamp'] }));
    removeDevice(home.record('sofa-lamp'));
    expect(readRoutines()).toEqual([routineWith(deskTask)]);
  });

  it('only for the sofa lamp is removed', () => {
    addRoutine(createTask('Sofa', { lamps: ['sofa-lamp'] }));
    removeDevice(home.record('sofa-lamp'));
    expect(readRoutines()).toEqual([]);
  });

  it('keeps an empty task if another task still has a lamp', () => {
    addRoutine(createTask('Sofa', { lamps: ['sofa-lamp'] }), deskTask);
    removeDevice(home.record('sofa-lamp'));
    const emptyTask = createTask('', { lamps: [] }); // disappears when the user next edits the routine
    expect(readRoutines()).toEqual([routineWith(emptyTask, deskTask)]);
  });

  it('for the lounge and two other lamps keeps the room and these lamps', () => {
    const name = 'Lounge, Desk, Window';
    addRoutine(createTask(name, { rooms: ['lounge'], lamps: ['desk-lamp', 'sofa-lamp', 'window-lamp'] }));
    removeDevice(home.record('sofa-lamp'));
    const remaining = createTask(name, { rooms: ['lounge'], lamps: ['desk-lamp', 'window-lamp'] });
    expect(readRoutines()).toEqual([routineWith(remaining)]);
  });

  it('keeps a task for the lounge, although the lounge has no lamps left', () => {
    addRoutine(createTask('Lounge', { rooms: ['lounge'], lamps: ['sofa-lamp'] }), deskTask);
    removeDevice(home.record('sofa-lamp'));
    const loungeTask = createTask('Lounge', { rooms: ['lounge'], lamps: [] });
    expect(readRoutines()).toEqual([routineWith(loungeTask, deskTask)]);
  });
});

describe('when the user removes the lounge, a routine', () => {
  it('for the lounge keeps the lamp in this room', () => {
    addRoutine(createTask('Lounge', { rooms: ['lounge'], lamps: ['sofa-lamp'] }));
    removeRoom('lounge');
    expect(readRoutines()).toEqual([routineWith(createTask('Sofa', { lamps: ['sofa-lamp'] }))]);
  });

  it('for two rooms keeps the other room', () => {
    const lamps = ['desk-lamp', 'sofa-lamp'];
    addRoutine(createTask('Study, Lounge', { rooms: ['study', 'lounge'], lamps }));
    removeRoom('lounge');
    expect(readRoutines()).toEqual([routineWith(createTask('Study, Sofa', { rooms: ['study'], lamps }))]);
  });

  it('keeps the names of its other tasks', () => {
    const oldDeskTask = createTask('Old desk lamp', { lamps: ['desk-lamp'] }); // the lamp was renamed later
    addRoutine(createTask('Lounge', { rooms: ['lounge'], lamps: ['sofa-lamp'] }), oldDeskTask);
    removeRoom('lounge');
    const sofaTask = createTask('Sofa', { lamps: ['sofa-lamp'] });
    expect(readRoutines()).toEqual([routineWith(sofaTask, oldDeskTask)]);
  });
});

// Timers have the same kind of tasks as routines, so most special cases above aren’t repeated.
describe('a timer', () => {
  it('keeps its other lamps when the user removes one', () => {
    addTimer(createTask('Sofa, Desk', { lamps: ['sofa-lamp', 'desk-lamp'] }));
    removeDevice(home.record('sofa-lamp'));
    expect(readTimers()).toEqual([timerWith(deskTask)]);
  });

  it('is removed with its only lamp', () => {
    addTimer(createTask('Sofa', { lamps: ['sofa-lamp'] }));
    removeDevice(home.record('sofa-lamp'));
    expect(readTimers()).toEqual([]);
  });

  it('keeps an empty task if another task still has a lamp', () => {
    addTimer(createTask('Sofa', { lamps: ['sofa-lamp'] }), deskTask);
    removeDevice(home.record('sofa-lamp'));
    expect(readTimers()).toEqual([timerWith(createTask('', { lamps: [] }), deskTask)]);
  });

  it('keeps the lamps of a removed room', () => {
    addTimer(createTask('Lounge', { rooms: ['lounge'], lamps: ['sofa-lamp'] }), deskTask);
    removeRoom('lounge');
    expect(readTimers()).toEqual([timerWith(createTask('Sofa', { lamps: ['sofa-lamp'] }), deskTask)]);
  });
});

function addRoom(id: string, name: string, lamp: string): void {
  const room = { id, name, icon: '', type: 'room' as const, devices: [createWhiteLamp(lamp)] };
  home.store.dispatch(roomActions.addRoom(room));
}

function createTask(
  name: string,
  { rooms = [], lamps }: { rooms?: string[]; lamps: string[] },
): ScheduleTask {
  return { ...lampTask(lamps), name, rooms };
}

const routineWith = (...tasks: ScheduleTask[]) => createWakeupRoutine([], { tasks });
const timerWith = (...tasks: ScheduleTask[]) => createTeaTimer([], { tasks });

function addRoutine(...tasks: ScheduleTask[]): void {
  home.store.dispatch(routineActions.addRoutine(routineWith(...tasks)));
}

function addTimer(...tasks: ScheduleTask[]): void {
  home.store.dispatch(timerActions.addTimer(timerWith(...tasks)));
}

const readRoutines = () => getRoutines(home.store.getState());
const readTimers = () => getTimers(home.store.getState());

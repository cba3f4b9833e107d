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

describe('when the user removes the sofa lamp, a routine or timer', () => {
  it('for two lamps keeps the other lamp', () => {
    addSchedules(createTask('Sofa, Desk', { lamps: ['sofa-lamp', 'desk-lamp'] }));
    removeDevice(home.record('sofa-lamp'));
    expect(getSchedules()).toEqual(schedulesWith(deskTask));
  });

  it('only for the sofa lamp is removed', () => {
    addSchedules(createTask('Sofa', { lamps: ['sofa-lamp'] }));
    removeDevice(home.record('sofa-lamp'));
    expect(getSchedules()).toEqual({ routines: [], timers: [] });
  });

  it('keeps an empty task if another task still has a lamp', () => {
    addSchedules(createTask('Sofa', { lamps: ['sofa-lamp'] }), deskTask);
    removeDevice(home.record('sofa-lamp'));
    const emptyTask = createTask('', { lamps: [] }); // disappears when the user next edits the routine or timer
    expect(getSchedules()).toEqual(schedulesWith(emptyTask, deskTask));
  });

  it('for the lounge and two other lamps keeps the room and these lamps', () => {
    const name = 'Lounge, Desk, Window';
    addSchedules(createTask(name, { rooms: ['lounge'], lamps: ['desk-lamp', 'sofa-lamp', 'window-lamp'] }));
    removeDevice(home.record('sofa-lamp'));
    const remaining = createTask(name, { rooms: ['lounge'], lamps: ['desk-lamp', 'window-lamp'] });
    expect(getSchedules()).toEqual(schedulesWith(remaining));
  });

  it('keeps a task for the lounge, although the lounge has no lamps left', () => {
    addSchedules(createTask('Lounge', { rooms: ['lounge'], lamps: ['sofa-lamp'] }), deskTask);
    removeDevice(home.record('sofa-lamp'));
    const loungeTask = createTask('Lounge', { rooms: ['lounge'], lamps: [] });
    expect(getSchedules()).toEqual(schedulesWith(loungeTask, deskTask));
  });
});

describe('when the user removes the lounge, a routine or timer', () => {
  it('for the lounge keeps the lamp in this room', () => {
    addSchedules(createTask('Lounge', { rooms: ['lounge'], lamps: ['sofa-lamp'] }));
    removeRoom('lounge');
    expect(getSchedules()).toEqual(schedulesWith(createTask('Sofa', { lamps: ['sofa-lamp'] })));
  });

  it('for two rooms keeps the other room', () => {
    const lamps = ['desk-lamp', 'sofa-lamp'];
    addSchedules(createTask('Study, Lounge', { rooms: ['study', 'lounge'], lamps }));
    removeRoom('lounge');
    expect(getSchedules()).toEqual(schedulesWith(createTask('Study, Sofa', { rooms: ['study'], lamps })));
  });

  it('keeps the names of its other tasks', () => {
    const oldDeskTask = createTask('Old desk lamp', { lamps: ['desk-lamp'] }); // the lamp was renamed later
    addSchedules(createTask('Lounge', { rooms: ['lounge'], lamps: ['sofa-lamp'] }), oldDeskTask);
    removeRoom('lounge');
    const sofaTask = createTask('Sofa', { lamps: ['sofa-lamp'] });
    expect(getSchedules()).toEqual(schedulesWith(sofaTask, oldDeskTask));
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

/** Returns the home's schedules if its only routine and its only timer have these tasks. */
function schedulesWith(...tasks: ScheduleTask[]) {
  return {
    routines: [createWakeupRoutine([], { tasks })],
    timers: [createTeaTimer([], { tasks })],
  };
}

function addSchedules(...tasks: ScheduleTask[]): void {
  home.store.dispatch(routineActions.addRoutine(createWakeupRoutine([], { tasks })));
  home.store.dispatch(timerActions.addTimer(createTeaTimer([], { tasks })));
}

function getSchedules() {
  const state = home.store.getState();
  return { routines: getRoutines(state), timers: getTimers(state) };
}

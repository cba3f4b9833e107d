/*
 * Checks how removing a device or a room changes the routines and timers in the store that refer
 * to it. Each schedule test adds one routine and one timer with the same tasks, calls
 * `removeDevice` or `removeRoom`, and compares both lists with schedules built afresh from the
 * expected tasks. This works only because the factories return equal records for equal tasks. The
 * tests share `home`, which is opened anew before each of them.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { roomActions } from '#/devices/roomsSlice';
import { getRoutines, routineActions } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { getTimers, timerActions } from '#/devices/schedules/timersSlice';
import { createRoom, createWhiteLamp } from '#/devices/testing/records';
import { removeDevice } from './removeDevice';
import { removeRoom } from './removeRoom';
import { openTestHome, type TestHome } from './testing/openTestHome';
import { createTeaTimer, createWakeupRoutine, lampTask } from './testing/schedules';

// Routines and timers consist of tasks. A task for a room also lists the lamps in that room. The app names each task
// after its rooms, and after the lamps that are in none of these rooms.

let home: TestHome;
// The expected task names depend on this layout: the sofa lamp is in the lounge, the desk lamp in
// the study, and the window lamp in no room.
beforeEach(() => {
  home = openTestHome();
  home.addDevice('sofa-lamp', { name: 'Sofa' });
  home.addDevice('desk-lamp', { name: 'Desk' });
  home.addDevice('window-lamp', { name: 'Window' });
  const lounge = { ...createRoom('lounge', [createWhiteLamp('sofa-lamp')]), name: 'Lounge' };
  const study = { ...createRoom('study', [createWhiteLamp('desk-lamp')]), name: 'Study' };
  home.store.dispatch(roomActions.setRooms([lounge, study]));
});

const createTask = (name: string, lamps: string[], rooms: string[] = []): ScheduleTask => ({
  ...lampTask(lamps),
  name,
  rooms,
});
const sofaTask = createTask('Sofa', ['sofa-lamp']);
const deskTask = createTask('Desk', ['desk-lamp']);
const loungeTask = createTask('Lounge', ['sofa-lamp'], ['lounge']);

/** Adds a routine and a timer with these tasks. */
function addSchedules(...tasks: ScheduleTask[]): void {
  home.store.dispatch(routineActions.addRoutine(createWakeupRoutine([], { tasks })));
  home.store.dispatch(timerActions.addTimer(createTeaTimer([], { tasks })));
}

/**
 * Reading both lists together makes a test fail if a removal updates only the routines or only the
 * timers.
 */
const readSchedules = () => ({
  routines: getRoutines(home.store.getState()),
  timers: getTimers(home.store.getState()),
});

/** Returns what `readSchedules` returns if the routine and the timer have these tasks. */
const schedulesWith = (...tasks: ScheduleTask[]) => ({
  routines: [createWakeupRoutine([], { tasks })],
  timers: [createTeaTimer([], { tasks })],
});

describe('when the user removes the sofa lamp, routines and timers', () => {
  it('for two lamps keep the other lamp', () => {
    addSchedules(createTask('Sofa, Desk', ['sofa-lamp', 'desk-lamp']));
    // The lamps shrink to `desk-lamp` and the name is built again, from "Sofa, Desk" to "Desk",
    // which makes the task equal to `deskTask`.
    removeDevice(home.record('sofa-lamp'));
    expect(readSchedules()).toEqual(schedulesWith(deskTask));
  });

  it('only for the sofa lamp are removed', () => {
    addSchedules(sofaTask);
    removeDevice(home.record('sofa-lamp'));
    expect(readSchedules()).toEqual({ routines: [], timers: [] });
  });

  it('keep an empty task if another task still has a lamp', () => {
    addSchedules(sofaTask, deskTask);
    // The first task loses its only lamp but stays in first place with an empty name, since the
    // second task still gives the schedule something to switch.
    removeDevice(home.record('sofa-lamp'));
    const emptyTask = createTask('', []); // disappears when the user next edits the routine or timer
    expect(readSchedules()).toEqual(schedulesWith(emptyTask, deskTask));
  });

  it('for the lounge and two other lamps keep the room and these lamps', () => {
    // The sofa lamp isn't named, because the lounge covers it. The name is therefore the same
    // before and after the removal.
    const name = 'Lounge, Desk, Window';
    addSchedules(createTask(name, ['desk-lamp', 'sofa-lamp', 'window-lamp'], ['lounge']));
    removeDevice(home.record('sofa-lamp'));
    expect(readSchedules()).toEqual(
      schedulesWith(createTask(name, ['desk-lamp', 'window-lamp'], ['lounge'])),
    );
  });

  it('keep a task for the lounge, although the lounge has no lamps left', () => {
    addSchedules(loungeTask, deskTask);
    removeDevice(home.record('sofa-lamp'));
    expect(readSchedules()).toEqual(schedulesWith(createTask('Lounge', [], ['lounge']), deskTask));
  });
});

it('a removed room disappears, and the others stay', () => {
  removeRoom('lounge');
  // `toMatchObject` ignores other fields of the study but still requires the same array length, so
  // a remaining lounge would fail here.
  expect(home.store.getState().rooms.list).toMatchObject([{ id: 'study' }]);
});

describe('when the user removes the lounge, routines and timers', () => {
  it('for the lounge keep the lamp in this room', () => {
    addSchedules(loungeTask);
    removeRoom('lounge');
    expect(readSchedules()).toEqual(schedulesWith(sofaTask));
  });

  it('for two rooms keep the other room', () => {
    const lamps = ['desk-lamp', 'sofa-lamp'];
    addSchedules(createTask('Study, Lounge', lamps, ['study', 'lounge']));
    // Both lamps stay. The study still covers the desk lamp, but nothing covers the sofa lamp any
    // more, so "Lounge" gives way to "Sofa".
    removeRoom('lounge');
    expect(readSchedules()).toEqual(schedulesWith(createTask('Study, Sofa', lamps, ['study'])));
  });

  it('keep the names of their other tasks', () => {
    // This name differs from the lamp's current one, "Desk", so the test would notice if the
    // removal renamed tasks that it doesn't otherwise change.
    const oldDeskTask = createTask('Old desk lamp', ['desk-lamp']); // the lamp was renamed later
    addSchedules(loungeTask, oldDeskTask);
    removeRoom('lounge');
    expect(readSchedules()).toEqual(schedulesWith(sofaTask, oldDeskTask));
  });
});

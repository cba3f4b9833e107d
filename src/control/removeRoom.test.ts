import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { roomActions } from '#/devices/roomsSlice';
import { getRoutines, routineActions } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { getTimers, timerActions } from '#/devices/schedules/timersSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { removeRoom } from './removeRoom';
import { openTestHome, type TestHome } from './testing/openTestHome';
import { createTeaTimer, createWakeupRoutine, lampTask } from './testing/schedules';

let home: TestHome;
beforeEach(() => {
  home = openTestHome();
  addRoom('Kitchen', { lamp: 'Kitchen lamp' });
  addRoom('Hall', { lamp: 'Hall lamp' });
});
afterEach(() => home.close());

function addRoom(name: string, { lamp }: { lamp: string }): void {
  home.addDevice(lamp, { name: lamp });
  const devices = [createWhiteLamp(lamp)];
  home.store.dispatch(roomActions.addRoom({ id: name, name, icon: '', type: 'room', devices }));
}

it('a removed room disappears, and the others stay', () => {
  removeRoom('Hall');
  expect(home.store.getState().rooms.list).toMatchObject([{ id: 'Kitchen' }]);
});

// If the hall is removed, the task "Kitchen, Hall" becomes "Kitchen, Hall lamp": it still switches the lamp, which is now
// in none of its rooms.
describe('a task keeps the lamps of a removed room, and is named after them', () => {
  it('in a routine', () => {
    const lamps = ['Kitchen lamp', 'Hall lamp'];
    const before = { ...lampTask(lamps), rooms: ['Kitchen', 'Hall'], name: 'Kitchen, Hall' };
    home.store.dispatch(routineActions.addRoutine(routineWith([before])));

    removeRoom('Hall');

    const after = { ...lampTask(lamps), rooms: ['Kitchen'], name: 'Kitchen, Hall lamp' };
    expect(getRoutines(home.store.getState())[0]!.tasks).toEqual([after]);
  });

  it('in a timer', () => {
    const before = { ...lampTask(['Hall lamp']), rooms: ['Hall'], name: 'Hall' };
    home.store.dispatch(timerActions.addTimer(timerWith([before])));

    removeRoom('Hall');

    const after = { ...lampTask(['Hall lamp']), rooms: [], name: 'Hall lamp' };
    expect(getTimers(home.store.getState())[0]!.tasks).toEqual([after]);
  });
});

it('a task that doesn’t include the removed room isn’t renamed, even if another task of its routine is', () => {
  const hall = { ...lampTask(['Hall lamp']), rooms: ['Hall'], name: 'Hall' };
  const onlyLamp = { ...lampTask(['Hall lamp']), name: 'Old name' }; // if renamed: "Hall lamp"
  home.store.dispatch(routineActions.addRoutine(routineWith([hall, onlyLamp])));

  removeRoom('Hall');

  expect(getRoutines(home.store.getState())[0]!.tasks[1]).toEqual(onlyLamp);
});

function routineWith(tasks: ScheduleTask[]) {
  return createWakeupRoutine([], { tasks });
}

function timerWith(tasks: ScheduleTask[]) {
  return createTeaTimer([], { tasks });
}

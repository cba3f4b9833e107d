import { expect } from 'vitest';
import { roomActions } from '#/devices/roomsSlice';
import { getRoutines, routineActions } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { getTimers, timerActions } from '#/devices/schedules/timersSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { openTestHome } from './openTestHome';
import { createTeaTimer, createWakeupRoutine, lampTask } from './schedules';

type Kind = 'routine' | 'timer';

/** A task of a routine or timer, with the ids of its lamps and rooms. A task for single lamps has no `rooms`. */
interface Task {
  name: string;
  rooms?: string[];
  lamps: string[];
}

interface Place {
  id: string;
  name: string;
}

/** Opens a home in which routines and timers switch lamps. */
export function openHomeWithSchedules() {
  const home = openTestHome();
  const { dispatch, getState } = home.store;
  return {
    ...home,
    addLamp({ id, name }: Place): void {
      home.addDevice(id, { name });
    },
    addRoom({ id, name, lamp }: Place & { lamp: string }): void {
      const devices = [createWhiteLamp(lamp)];
      dispatch(roomActions.addRoom({ id, name, icon: '', type: 'room', devices }));
    },
    /** Adds a routine or timer with these tasks. */
    add(kind: Kind, tasks: Task[]): void {
      if (kind === 'routine') dispatch(routineActions.addRoutine(createRoutine(tasks)));
      else dispatch(timerActions.addTimer(createTimer(tasks)));
    },
    /** Returns the tasks of the only routine or timer. Throws if anything else about it has changed. */
    tasksOf(kind: Kind): Task[] | 'removed' {
      const [schedule, ...others] = kind === 'routine' ? getRoutines(getState()) : getTimers(getState());
      expect(others).toEqual([]);
      if (!schedule) return 'removed';
      const tasks = schedule.tasks.map(readTask);
      expect(schedule).toEqual(kind === 'routine' ? createRoutine(tasks) : createTimer(tasks));
      return tasks;
    },
  };
}

const createRoutine = (tasks: Task[]) => createWakeupRoutine([], { tasks: tasks.map(createTask) });
const createTimer = (tasks: Task[]) => createTeaTimer([], { tasks: tasks.map(createTask) });

const createTask = ({ name, rooms = [], lamps }: Task): ScheduleTask => ({ ...lampTask(lamps), name, rooms });

const readTask = ({ name, rooms, devices }: ScheduleTask): Task => ({
  name,
  ...(rooms.length > 0 && { rooms }),
  lamps: devices,
});

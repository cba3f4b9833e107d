import type { Room } from '#/devices/roomsSlice';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import type { Timer } from '#/devices/schedules/timersSlice';

/** Creates a room without devices. Its id is its name. */
export const createRoom = (name: string): Room => ({
  id: name,
  name,
  icon: 'room_kitchen',
  type: 'room',
  devices: [],
});

interface NewSchedule {
  id: number;
  name: string;
  /** The local id of the lamp that is switched on. */
  lamp: string;
}

const switchOn = (lamp: string): ScheduleTask => ({
  name: 'on',
  devices: [lamp],
  rooms: [],
  groups: [],
  lampTask: { power: true, brightness: 50, sceneId: 0 },
});

/** Creates a routine for Mondays at 07:00. */
export const createRoutine = ({ id, name, lamp }: NewSchedule): Routine => ({
  id,
  name,
  isEnabled: true,
  type: 'FIXED_TIME',
  dayOfWeek: [1],
  hour: 7,
  minute: 0,
  tasks: [switchOn(lamp)],
});

/** Creates a timer of one minute. */
export const createTimer = ({ id, name, lamp }: NewSchedule): Timer => ({
  id,
  name,
  duration: 60_000,
  tasks: [switchOn(lamp)],
});

/** Creates an automation that does nothing. Its id is its name. */
export const createAutomation = (name: string) => ({
  id: name,
  name,
  isEnabled: true,
  triggers: [],
  conditions: [],
  actions: [],
});

/** The commands of all effects that tests create. Built-in effects have others. */
export const EFFECT_COMMANDS = 'p 1000;';

/** Creates a red light effect. Users' effects are numbered from 150. */
export const createEffect = (id: number, label: string) => ({
  id,
  label,
  colors: ['#ff0000'],
  commands: EFFECT_COMMANDS,
});

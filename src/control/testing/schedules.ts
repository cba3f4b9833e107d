import type { Routine } from '#/devices/schedules/routinesSlice';
import type { AirPuvraTask, ScheduleTask } from '#/devices/schedules/scheduleTask';
import type { Timer } from '#/devices/schedules/timersSlice';

export const SWITCH_ON = 's 1;';
/** Fades to 127 of 255 in half a second, and waits until that is done. */
const DIM_TO_HALF = 'gbr 127 500;p 500;';

export const lampTask = (devices: string[], brightness = 50): ScheduleTask => ({
  name: '',
  devices,
  rooms: [],
  groups: [],
  lampTask: { power: true, brightness, sceneId: 0 },
});

export const purifierTask = (devices: string[], change: Partial<AirPuvraTask>): ScheduleTask => ({
  name: '',
  devices,
  rooms: [],
  groups: [],
  airPuvraTask: { power: true, sceneId: 0, runningModeActive: false, powerOffOption: false, ...change },
});

/** Returns a routine for Monday to Friday at 06:30. */
export const createWakeupRoutine = (devices: string[], change: Partial<Routine> = {}): Routine => ({
  id: 201,
  name: 'Wakeup',
  isEnabled: true,
  type: 'FIXED_TIME',
  dayOfWeek: [1, 2, 3, 4, 5],
  hour: 6,
  minute: 30,
  tasks: [lampTask(devices)],
  ...change,
});

/** Returns what lamps store for a wakeup routine at this time of their clock, such as "06:30". */
export function wakeupRoutineCommands(time = '06:30'): string {
  const [hour, minute] = time.split(':').map(Number);
  return `C ${minute} ${hour} * * 0,1,2,3,4;${SWITCH_ON}${DIM_TO_HALF}`;
}

/** Returns a timer of five minutes that isn't running. Devices store it in slot 5. */
export const createTeaTimer = (devices: string[], change: Partial<Timer> = {}): Timer => ({
  id: 5,
  name: 'Tea',
  duration: 300_000,
  tasks: [lampTask(devices)],
  ...change,
});

/** Returns what lamps store for a tea timer that ends after these seconds. */
export const teaTimerCommands = (seconds = 300) => `R ${seconds};${SWITCH_ON}${DIM_TO_HALF}`;

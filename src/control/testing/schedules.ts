import type { Routine } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';

export const lampTask = (devices: string[], brightness = 50): ScheduleTask => ({
  name: '',
  devices,
  rooms: [],
  groups: [],
  lampTask: { power: true, brightness, sceneId: 0 },
});

/** Returns a routine for Monday to Friday at 06:30. */
export const wakeup = (devices: string[], change: Partial<Routine> = {}): Routine => ({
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

import type { ScheduleTask } from '#/devices/schedules/scheduleTask';

/** A device that two tasks name counts twice. */
export const countDevices = (tasks: readonly ScheduleTask[]): number =>
  tasks.reduce((count, { devices }) => count + devices.length, 0);

import type { ScheduleTask } from '#/devices/schedules/scheduleTask';

/** A device that is in two tasks counts twice. */
export const countDevices = (tasks: readonly ScheduleTask[]): number =>
  tasks.reduce((count, { devices }) => count + devices.length, 0);

import type { DeviceServiceState } from '#/devices/schedules/automation';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import type { TaskEditParams } from '../taskEditor/taskEdit';

// Saved records, as the screens pass them to their editors.

/** A task of a routine or timer. */
export const taskWith = (fields: Partial<ScheduleTask>): TaskEditParams => ({
  task: { name: '', devices: [], rooms: [], groups: [], ...fields },
});

const devicesWith = (state: DeviceServiceState) => ({ entityInfo: [], service: { state, deviceType: '' } });

/** An action of an automation, which sets this state. */
export const actionWith = (state: DeviceServiceState): TaskEditParams => ({ action: devicesWith(state) });

/** A trigger of an automation, which waits for this state. */
export const triggerWith = (state: DeviceServiceState): TaskEditParams => ({
  trigger: { device: devicesWith(state) },
});

/** A condition of an automation, which requires this state. */
export const conditionWith = (state: DeviceServiceState): TaskEditParams => ({
  condition: { device: devicesWith(state) },
});

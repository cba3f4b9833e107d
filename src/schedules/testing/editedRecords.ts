import type { DeviceServiceState } from '#/devices/schedules/automation';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { TaskEditLocation, type TaskEditParams } from '../taskEditor/taskEdit';

// Each function returns an editor, and the parameters with which it opens for a saved record.
type Opened = [editor: TaskEditLocation, params: TaskEditParams];

/** A task of a routine or timer. */
export const taskWith = (fields: Partial<ScheduleTask>): Opened => [
  TaskEditLocation.EDIT_TASK,
  { task: { name: '', devices: [], rooms: [], groups: [], ...fields } },
];

const devicesWith = (state: DeviceServiceState) => ({ entityInfo: [], service: { state, deviceType: '' } });

/** An action of an automation, which sets this state. */
export const actionWith = (state: DeviceServiceState): Opened => [
  TaskEditLocation.AUTOMATION_EDIT_ACTION,
  { action: devicesWith(state) },
];

/** A trigger of an automation, which waits for this state. */
export const triggerWith = (state: DeviceServiceState): Opened => [
  TaskEditLocation.AUTOMATION_EDIT_TRIGGER,
  { trigger: { device: devicesWith(state) } },
];

/** A condition of an automation, which requires this state. */
export const conditionWith = (state: DeviceServiceState): Opened => [
  TaskEditLocation.AUTOMATION_EDIT_CONDITION,
  { condition: { device: devicesWith(state) } },
];

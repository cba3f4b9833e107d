import type { DeviceServiceState } from '#/devices/schedules/automation';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { TaskEditLocation, type TaskEditParams } from '../taskEditor/taskEdit';

/** A saved record, as the screens pass it to its editor. */
export interface EditedRecord {
  editor: TaskEditLocation;
  saved: TaskEditParams;
}

/** A task of a routine or timer that hasn't been saved yet. */
export const newTask: EditedRecord = { editor: TaskEditLocation.EDIT_TASK, saved: {} };

/** A saved task of a routine or timer. */
export const taskWith = (fields: Partial<ScheduleTask>): EditedRecord => ({
  editor: TaskEditLocation.EDIT_TASK,
  saved: { task: { name: '', devices: [], rooms: [], groups: [], ...fields } },
});

const devicesWith = (state: DeviceServiceState) => ({ entityInfo: [], service: { state, deviceType: '' } });

/** An action of an automation, which sets this state. */
export const actionWith = (state: DeviceServiceState): EditedRecord => ({
  editor: TaskEditLocation.AUTOMATION_EDIT_ACTION,
  saved: { action: devicesWith(state) },
});

/** A trigger of an automation, which waits for this state. */
export const triggerWith = (state: DeviceServiceState): EditedRecord => ({
  editor: TaskEditLocation.AUTOMATION_EDIT_TRIGGER,
  saved: { trigger: { device: devicesWith(state) } },
});

/** A condition of an automation, which requires this state. */
export const conditionWith = (state: DeviceServiceState): EditedRecord => ({
  editor: TaskEditLocation.AUTOMATION_EDIT_CONDITION,
  saved: { condition: { device: devicesWith(state) } },
});

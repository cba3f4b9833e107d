import type { AutomationDevices, DeviceServiceState } from '#/devices/schedules/automation';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';

/** The editors that say what devices do; each begins with, and offers, something else. */
export const TaskEditLocation = {
  /** Of routines and timers. */
  EDIT_TASK: 'EditTask',
  AUTOMATION_EDIT_ACTION: 'Automation_Edit_Action',
  AUTOMATION_EDIT_TRIGGER: 'Automation_Edit_Trigger',
  AUTOMATION_EDIT_CONDITION: 'Automation_Edit_Condition',
  SIRI: 'Siri',
} as const;
export type TaskEditLocation = (typeof TaskEditLocation)[keyof typeof TaskEditLocation];

/** What an editor is opened with: the record that is to be changed, none for a new one. */
export interface TaskEditParams {
  task?: ScheduleTask;
  action?: AutomationDevices;
  trigger?: { device?: AutomationDevices };
  condition?: { device?: AutomationDevices };
}

/** The devices that an automation's editor is opened with. */
export function getEditedDevices(
  location: TaskEditLocation,
  { action, trigger, condition }: TaskEditParams,
): AutomationDevices | undefined {
  switch (location) {
    case TaskEditLocation.AUTOMATION_EDIT_ACTION:
      return action;
    case TaskEditLocation.AUTOMATION_EDIT_TRIGGER:
      return trigger?.device;
    case TaskEditLocation.AUTOMATION_EDIT_CONDITION:
      return condition?.device;
    default:
      return undefined;
  }
}

/** The state that it gives them or waits for. */
export const getEditedState = (location: TaskEditLocation, params: TaskEditParams): DeviceServiceState =>
  getEditedDevices(location, params)?.service?.state ?? {};

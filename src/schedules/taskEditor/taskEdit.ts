import type { AutomationDevices, DeviceServiceState } from '#/devices/schedules/automation';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';

/** The editors in which users choose a state for devices. They differ in their initial values and their fields. */
export const TaskEditLocation = {
  /** The editor for tasks of routines and timers. */
  EDIT_TASK: 'EditTask',
  AUTOMATION_EDIT_ACTION: 'Automation_Edit_Action',
  AUTOMATION_EDIT_TRIGGER: 'Automation_Edit_Trigger',
  AUTOMATION_EDIT_CONDITION: 'Automation_Edit_Condition',
  SIRI: 'Siri',
} as const;
export type TaskEditLocation = (typeof TaskEditLocation)[keyof typeof TaskEditLocation];

/** The record that an editor changes. All fields are missing if it creates a new one. */
export interface TaskEditParams {
  task?: ScheduleTask;
  action?: AutomationDevices;
  trigger?: { device?: AutomationDevices };
  condition?: { device?: AutomationDevices };
}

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

/** Returns the state that an action sets, or that a trigger or condition requires. */
export const getEditedState = (location: TaskEditLocation, params: TaskEditParams): DeviceServiceState =>
  getEditedDevices(location, params)?.service?.state ?? {};

import { expect } from 'vitest';
import type { AutomationDevices, DeviceServiceState } from '#/devices/schedules/automation';
import type { LampTask } from '#/devices/schedules/scheduleTask';
import { generateLampInitialState } from '../taskEditor/lampTaskState';
import { TaskEditLocation, type TaskEditParams } from '../taskEditor/taskEdit';
import { automationWith, taskWith } from './editedRecords';

/** The forms offer one colour and one white. */
const red = { id: 300, color: '#FF0000', label: { en: 'Red', de: 'Rot' } };
const white = { id: 502, kelvin: 4000, label: { en: 'White', de: 'Weiß' } };

/** Opens a form, and returns its fields. Those that the user hasn't switched on are missing. */
function open(editor: TaskEditLocation, edited: TaskEditParams) {
  const form = generateLampInitialState(editor, edited, [red], [white]);
  const { power, brightness, brightnessActive, colorId, temperatureId, option, optionActive, ...others } =
    form;
  const isTask = editor === TaskEditLocation.EDIT_TASK;
  // The fields of tasks have no switches.
  expect(brightnessActive).toEqual(isTask ? undefined : expect.any(Boolean));
  return {
    ...others,
    power: power ? 'on' : 'off',
    brightness: isTask || brightnessActive ? brightness : undefined,
    color: colorId === red.id ? 'red' : colorId,
    white: temperatureId === white.id ? '4000 K' : temperatureId,
    option: optionActive ? option : undefined,
  };
}

/** What the forms for lamps show when they open, by what the user edits. */
export const lampForm = {
  ofNewTask: () => open(TaskEditLocation.EDIT_TASK, {}),
  ofTask: (lampTask: LampTask) => open(TaskEditLocation.EDIT_TASK, taskWith({ lampTask })),
  ofTrigger: (saved: DeviceServiceState) =>
    open(TaskEditLocation.AUTOMATION_EDIT_TRIGGER, automationWith(saved)),
  ofTriggerWith: (device: AutomationDevices) =>
    open(TaskEditLocation.AUTOMATION_EDIT_TRIGGER, { trigger: { device } }),
  ofAction: (saved: DeviceServiceState) =>
    open(TaskEditLocation.AUTOMATION_EDIT_ACTION, automationWith(saved)),
};

import { expect } from 'vitest';
import type { DeviceServiceState } from '#/devices/schedules/automation';
import type { VacuumCleanerTask } from '#/devices/schedules/scheduleTask';
import type { FieldAction } from '../taskEditor/fieldActions';
import { TaskEditLocation, type TaskEditParams } from '../taskEditor/taskEdit';
import {
  generateVacuumInitialState,
  type VacuumTaskState,
  vacuumCleanerReducer,
} from '../taskEditor/vacuumTaskState';
import { automationWith, taskWith } from './editedRecords';

/** In automations, the return to the dock is also a mode. */
const RETURN_TO_DOCK = 9;

/** Returns what is selected in a form. */
function read(form: VacuumTaskState, modeOfDocking?: number) {
  const {
    vacuumCleanerStart: starts,
    vacuumCleanerDockStatus: docks,
    vacuumCleanerMode: mode,
    vacuumCleanerSuctionPower: suctionPower,
    vacuumCleanerBeeping: beeping,
    ...unknownFields
  } = form;
  expect(unknownFields).toEqual({});
  if (docks) {
    expect({ starts, mode }).toEqual({ starts: false, mode: modeOfDocking });
    return { selected: 'dock', suctionPower, beeping };
  }
  return { selected: starts ? 'start' : 'stop', mode, suctionPower, beeping };
}

const openTask = (edited: TaskEditParams) => generateVacuumInitialState(TaskEditLocation.EDIT_TASK, edited);

const openAutomation = (editor: TaskEditLocation) => (saved: DeviceServiceState) =>
  read(generateVacuumInitialState(editor, automationWith(saved)), RETURN_TO_DOCK);

/** What the forms for vacuums show when they open, by what the user edits. */
export const vacuumForm = {
  ofNewTask: () => read(openTask({})),
  /** What the form of a new task shows after a change by the user. */
  ofNewTaskAfter: (change: FieldAction) => read(vacuumCleanerReducer(openTask({}), change)),
  ofTask: (vacuumCleanerTask: VacuumCleanerTask) => read(openTask(taskWith({ vacuumCleanerTask }))),
  ofTrigger: openAutomation(TaskEditLocation.AUTOMATION_EDIT_TRIGGER),
  ofCondition: openAutomation(TaskEditLocation.AUTOMATION_EDIT_CONDITION),
  ofAction: openAutomation(TaskEditLocation.AUTOMATION_EDIT_ACTION),
  ofNewVoiceShortcut: () => read(generateVacuumInitialState(TaskEditLocation.SIRI, {})),
};

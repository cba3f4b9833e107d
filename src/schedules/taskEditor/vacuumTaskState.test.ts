import { describe, expect, it } from 'vitest';
import type { DeviceServiceState } from '#/devices/schedules/automation';
import type { VacuumCleanerTask } from '#/devices/schedules/scheduleTask';
import { CleaningModes, SuctionPowerLevels } from '#/devices/vacuum';
import { automationWith, taskWith } from '../testing/editedRecords';
import { lampActions } from './lampTaskState';
import { TaskEditLocation } from './taskEdit';
import { generateVacuumInitialState, vacuumActions, vacuumCleanerReducer } from './vacuumTaskState';

/** A new task starts the vacuum, but doesn't change its mode or suction power. */
const fieldsOfNewTask = {
  vacuumCleanerStart: true,
  vacuumCleanerDockStatus: false,
  vacuumCleanerBeeping: false, // The form keeps this field, because older tasks can contain it.
};

const dockIsSelected = { vacuumCleanerStart: false, vacuumCleanerDockStatus: true };

describe('the form of a task for a vacuum', () => {
  it('is set to start the vacuum without changing its mode if the task is new', () => {
    expect(openNewTask()).toEqual(fieldsOfNewTask);
  });

  it('has the saved mode and suction power', () => {
    const saved = { start: true, mode: CleaningModes.SPIRAL, suctionPower: SuctionPowerLevels.STRONG };
    expect(openTask(saved)).toEqual({
      ...fieldsOfNewTask,
      vacuumCleanerMode: CleaningModes.SPIRAL,
      vacuumCleanerSuctionPower: SuctionPowerLevels.STRONG,
    });
  });

  it('is set to "dock" if the task sends the vacuum to its dock', () => {
    expect(openTask({ dock: true })).toEqual({ ...fieldsOfNewTask, ...dockIsSelected });
  });

  function openNewTask() {
    return generateVacuumInitialState(TaskEditLocation.EDIT_TASK, {});
  }

  function openTask(vacuumCleanerTask: VacuumCleanerTask) {
    return generateVacuumInitialState(TaskEditLocation.EDIT_TASK, taskWith({ vacuumCleanerTask }));
  }
});

describe('the form of an automation for a vacuum', () => {
  const RETURN_TO_DOCK = 9; // automations store this as a mode, while tasks have a field for it

  it('has the mode and suction power of a saved condition', () => {
    const saved = {
      cleaning: 'on',
      working_mode: CleaningModes.RANDOM,
      suction_power: SuctionPowerLevels.MAX,
    } as const;
    expect(openIn(TaskEditLocation.AUTOMATION_EDIT_CONDITION, saved)).toEqual({
      vacuumCleanerStart: true,
      vacuumCleanerDockStatus: false,
      vacuumCleanerMode: CleaningModes.RANDOM,
      vacuumCleanerSuctionPower: SuctionPowerLevels.MAX,
    });
  });

  it('is set to "dock" if an action sends the vacuum to its dock', () => {
    const saved = { working_mode: RETURN_TO_DOCK };
    expect(openIn(TaskEditLocation.AUTOMATION_EDIT_ACTION, saved)).toEqual({
      ...dockIsSelected,
      vacuumCleanerMode: RETURN_TO_DOCK,
    });
  });

  it('is set to "dock" if the vacuum’s return to its dock is a trigger', () => {
    // Such triggers also have `cleaning: 'on'`, which doesn't mean "start" here.
    const saved = { working_mode: RETURN_TO_DOCK, cleaning: 'on' } as const;
    expect(openIn(TaskEditLocation.AUTOMATION_EDIT_TRIGGER, saved)).toEqual({
      ...dockIsSelected,
      vacuumCleanerMode: RETURN_TO_DOCK,
    });
  });

  function openIn(editor: TaskEditLocation, saved: DeviceServiceState) {
    return generateVacuumInitialState(editor, automationWith(saved));
  }
});

it('the form of a new voice shortcut has only a mode and a suction power selected', () => {
  const newShortcut = {};
  expect(generateVacuumInitialState(TaskEditLocation.SIRI, newShortcut)).toEqual({
    vacuumCleanerStart: false,
    vacuumCleanerDockStatus: false,
    vacuumCleanerMode: CleaningModes.SMART,
    vacuumCleanerSuctionPower: SuctionPowerLevels.NORMAL,
  });
});

describe('a choice in the form', () => {
  it('changes one field and keeps the others', () => {
    const chooseSmartMode = vacuumActions.setMode(CleaningModes.SMART);
    expect(vacuumCleanerReducer(fieldsOfNewTask, chooseSmartMode)).toEqual({
      ...fieldsOfNewTask,
      vacuumCleanerMode: CleaningModes.SMART,
    });
  });

  it('changes none of the vacuum’s fields if it is for lamps', () => {
    const percent = 50;
    const chooseBrightness = lampActions.setBrightness(percent);
    expect(vacuumCleanerReducer(fieldsOfNewTask, chooseBrightness)).toBe(fieldsOfNewTask);
  });
});

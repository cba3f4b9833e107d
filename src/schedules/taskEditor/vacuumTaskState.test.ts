import { describe, expect, it } from 'vitest';
import type { DeviceServiceState } from '#/devices/schedules/automation';
import type { VacuumCleanerTask } from '#/devices/schedules/scheduleTask';
import { CleaningModes, SuctionPowerLevels } from '#/devices/vacuum';
import { automationWith, taskWith } from '../testing/editedRecords';
import { lampActions } from './lampTaskState';
import { TaskEditLocation } from './taskEdit';
import { generateVacuumInitialState, vacuumActions, vacuumCleanerReducer } from './vacuumTaskState';

/*
 * Tasks and automations store a return to the dock differently: a task has `dock: true`, and an automation has a mode for
 * it. Only tasks can make the vacuum beep.
 */

/** A new task starts the vacuum, but doesn't change its mode or suction power. */
const fieldsOfNewTask = {
  vacuumCleanerStart: true,
  vacuumCleanerDockStatus: false,
  vacuumCleanerBeeping: false,
};

describe('in a task, the fields for a vacuum', () => {
  it('start the vacuum, without a mode, if the task is new', () => {
    expect(generateVacuumInitialState(TaskEditLocation.EDIT_TASK, {})).toEqual(fieldsOfNewTask);
  });

  it('have the saved mode and suction power', () => {
    const saved = { start: true, mode: CleaningModes.SPIRAL, suctionPower: SuctionPowerLevels.STRONG };
    expect(openTask(saved)).toEqual({
      vacuumCleanerStart: true,
      vacuumCleanerDockStatus: false,
      vacuumCleanerBeeping: false,
      vacuumCleanerMode: CleaningModes.SPIRAL,
      vacuumCleanerSuctionPower: SuctionPowerLevels.STRONG,
    });
  });

  it('don’t start a vacuum that returns to its dock', () => {
    expect(openTask({ dock: true })).toEqual({
      vacuumCleanerStart: false,
      vacuumCleanerDockStatus: true,
      vacuumCleanerBeeping: false,
    });
  });

  function openTask(vacuumCleanerTask: VacuumCleanerTask) {
    return generateVacuumInitialState(TaskEditLocation.EDIT_TASK, taskWith({ vacuumCleanerTask }));
  }
});

describe('in an automation, the fields for a vacuum', () => {
  const RETURN_TO_DOCK = 9; // a mode

  it('have the saved mode and suction power', () => {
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

  it.each([
    ['an action', TaskEditLocation.AUTOMATION_EDIT_ACTION, { working_mode: RETURN_TO_DOCK }],
    // In triggers, "cleaning" is also "on" for a vacuum that returns to its dock.
    ['a trigger', TaskEditLocation.AUTOMATION_EDIT_TRIGGER, { working_mode: RETURN_TO_DOCK, cleaning: 'on' }],
  ] as const)('don’t start a vacuum that returns to its dock, in %s', (_, editor, saved) => {
    expect(openIn(editor, saved)).toEqual({
      vacuumCleanerStart: false,
      vacuumCleanerDockStatus: true,
      vacuumCleanerMode: RETURN_TO_DOCK,
    });
  });

  function openIn(editor: TaskEditLocation, saved: DeviceServiceState) {
    return generateVacuumInitialState(editor, automationWith(saved));
  }
});

it('in a new voice shortcut, the mode and suction power are chosen, but neither start nor dock', () => {
  expect(generateVacuumInitialState(TaskEditLocation.SIRI, {})).toEqual({
    vacuumCleanerStart: false,
    vacuumCleanerDockStatus: false,
    vacuumCleanerMode: CleaningModes.SMART,
    vacuumCleanerSuctionPower: SuctionPowerLevels.NORMAL,
  });
});

describe('a user’s choice', () => {
  it('changes one field and keeps the others', () => {
    const chooseSmartMode = vacuumActions.setMode(CleaningModes.SMART);
    expect(vacuumCleanerReducer(fieldsOfNewTask, chooseSmartMode)).toEqual({
      ...fieldsOfNewTask,
      vacuumCleanerMode: CleaningModes.SMART,
    });
  });

  it('changes nothing if it is for lamps', () => {
    const percent = 50;
    const chooseBrightness = lampActions.setBrightness(percent);
    expect(vacuumCleanerReducer(fieldsOfNewTask, chooseBrightness)).toBe(fieldsOfNewTask);
  });
});

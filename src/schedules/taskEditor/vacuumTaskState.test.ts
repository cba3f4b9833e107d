import { describe, expect, it } from 'vitest';
import { CleaningModes, SuctionPowerLevels, VacuumCleanerWorkingModes } from '#/devices/vacuum';
import { automationWith, taskWith } from '../testing/editedRecords';
import { lampActions } from './lampTaskState';
import { TaskEditLocation } from './taskEdit';
import { generateVacuumInitialState, vacuumActions, vacuumCleanerReducer } from './vacuumTaskState';

const { CHARGE_GO } = VacuumCleanerWorkingModes;

describe('the vacuum fields of a task', () => {
  const { EDIT_TASK } = TaskEditLocation;

  it('start the vacuum if the task is new', () => {
    expect(generateVacuumInitialState(EDIT_TASK, {})).toEqual({
      vacuumCleanerStart: true,
      vacuumCleanerDockStatus: false,
      vacuumCleanerBeeping: false,
    });
  });

  it('have the saved mode and suction power', () => {
    const vacuumCleanerTask = {
      start: true,
      mode: CleaningModes.SPIRAL,
      suctionPower: SuctionPowerLevels.STRONG,
    };

    expect(generateVacuumInitialState(EDIT_TASK, taskWith({ vacuumCleanerTask }))).toEqual({
      vacuumCleanerStart: true,
      vacuumCleanerDockStatus: false,
      vacuumCleanerBeeping: false,
      vacuumCleanerMode: CleaningModes.SPIRAL,
      vacuumCleanerSuctionPower: SuctionPowerLevels.STRONG,
    });
  });

  it('don’t start a vacuum that should return to its dock', () => {
    const task = taskWith({ vacuumCleanerTask: { dock: true } });

    expect(generateVacuumInitialState(EDIT_TASK, task)).toEqual({
      vacuumCleanerStart: false,
      vacuumCleanerDockStatus: true,
      vacuumCleanerBeeping: false,
    });
  });
});

describe('the vacuum fields of an automation', () => {
  const { AUTOMATION_EDIT_ACTION, AUTOMATION_EDIT_TRIGGER, AUTOMATION_EDIT_CONDITION } = TaskEditLocation;

  it('have the saved mode and suction power', () => {
    const condition = automationWith({
      cleaning: 'on',
      working_mode: CleaningModes.RANDOM,
      suction_power: SuctionPowerLevels.MAX,
    });

    expect(generateVacuumInitialState(AUTOMATION_EDIT_CONDITION, condition)).toEqual({
      vacuumCleanerStart: true,
      vacuumCleanerDockStatus: false,
      vacuumCleanerMode: CleaningModes.RANDOM,
      vacuumCleanerSuctionPower: SuctionPowerLevels.MAX,
    });
  });

  it('only dock a vacuum that returns to its dock, even though triggers then contain "cleaning" as well', () => {
    const docking = {
      vacuumCleanerStart: false,
      vacuumCleanerDockStatus: true,
      vacuumCleanerMode: CHARGE_GO,
    };
    const action = automationWith({ working_mode: CHARGE_GO });
    const trigger = automationWith({ working_mode: CHARGE_GO, cleaning: 'on' });

    expect(generateVacuumInitialState(AUTOMATION_EDIT_ACTION, action)).toEqual(docking);
    expect(generateVacuumInitialState(AUTOMATION_EDIT_TRIGGER, trigger)).toEqual(docking);
  });
});

describe('the vacuum fields of a voice shortcut', () => {
  it('have the smart mode and a normal suction power, but don’t start the vacuum', () => {
    expect(generateVacuumInitialState(TaskEditLocation.SIRI, {})).toEqual({
      vacuumCleanerStart: false,
      vacuumCleanerDockStatus: false,
      vacuumCleanerMode: CleaningModes.SMART,
      vacuumCleanerSuctionPower: SuctionPowerLevels.NORMAL,
    });
  });
});

it('changes one field at a time, and ignores changes that are for lamps', () => {
  const before = generateVacuumInitialState(TaskEditLocation.EDIT_TASK, {});

  const withMode = vacuumCleanerReducer(before, vacuumActions.setMode(CleaningModes.SMART));

  expect(withMode).toEqual({ ...before, vacuumCleanerMode: CleaningModes.SMART });
  expect(vacuumCleanerReducer(withMode, lampActions.setBrightness(3))).toBe(withMode);
});

import { describe, expect, it } from 'vitest';
import { actionWith, conditionWith, taskWith, triggerWith } from '../testing/editedRecords';
import {
  NORMAL_SUCTION,
  RETURN_TO_DOCK,
  SMART_MODE,
  SPIRAL_MODE,
  STRONG_SUCTION,
} from '../testing/vacuumProtocol';
import { TaskEditLocation } from './taskEdit';
import { generateVacuumInitialState } from './vacuumTaskState';

const {
  EDIT_TASK,
  AUTOMATION_EDIT_ACTION: ACTION,
  AUTOMATION_EDIT_TRIGGER: TRIGGER,
  AUTOMATION_EDIT_CONDITION: CONDITION,
  SIRI,
} = TaskEditLocation;

// In an editor, users choose what a robot vacuum does: start, stop, or return to its dock.

const starting = { vacuumCleanerStart: true, vacuumCleanerDockStatus: false };
const docking = { vacuumCleanerStart: false, vacuumCleanerDockStatus: true };
const stopping = { vacuumCleanerStart: false, vacuumCleanerDockStatus: false };

describe('the editor for a task of a routine or timer', () => {
  it('starts the vacuum without beeping if the task is new', () => {
    const fields = generateVacuumInitialState(EDIT_TASK, {});
    expect(fields).toEqual({ ...starting, vacuumCleanerBeeping: false });
  });

  it('keeps the saved values', () => {
    const vacuumCleanerTask = {
      start: true,
      mode: SPIRAL_MODE,
      suctionPower: STRONG_SUCTION,
      beeping: true,
    };
    expect(generateVacuumInitialState(EDIT_TASK, taskWith({ vacuumCleanerTask }))).toEqual({
      ...starting,
      vacuumCleanerMode: SPIRAL_MODE,
      vacuumCleanerSuctionPower: STRONG_SUCTION,
      vacuumCleanerBeeping: true,
    });
  });

  it('still stops the vacuum', () => {
    const fields = generateVacuumInitialState(EDIT_TASK, taskWith({ vacuumCleanerTask: { start: false } }));
    expect(fields).toEqual({ ...stopping, vacuumCleanerBeeping: false });
  });

  it('still sends the vacuum to its dock', () => {
    const fields = generateVacuumInitialState(EDIT_TASK, taskWith({ vacuumCleanerTask: { dock: true } }));
    expect(fields).toEqual({ ...docking, vacuumCleanerBeeping: false });
  });
});

describe('the editor for an automation', () => {
  it('keeps the mode and suction power of a condition', () => {
    const saved = { cleaning: 'on', working_mode: SPIRAL_MODE, suction_power: STRONG_SUCTION } as const;
    expect(generateVacuumInitialState(CONDITION, conditionWith(saved))).toEqual({
      ...starting,
      vacuumCleanerMode: SPIRAL_MODE,
      vacuumCleanerSuctionPower: STRONG_SUCTION,
    });
  });

  it('still sends the vacuum to its dock in an action', () => {
    const fields = generateVacuumInitialState(ACTION, actionWith({ working_mode: RETURN_TO_DOCK }));
    expect(fields).toEqual({ ...docking, vacuumCleanerMode: RETURN_TO_DOCK });
  });

  it('still waits in a trigger until the vacuum returns to its dock, although `cleaning` is "on"', () => {
    const saved = triggerWith({ working_mode: RETURN_TO_DOCK, cleaning: 'on' });
    expect(generateVacuumInitialState(TRIGGER, saved)).toEqual({
      ...docking,
      vacuumCleanerMode: RETURN_TO_DOCK,
    });
  });
});

it('a new voice shortcut stops the vacuum, and has values ready for users who change that to "start"', () => {
  expect(generateVacuumInitialState(SIRI, {})).toEqual({
    ...stopping,
    vacuumCleanerMode: SMART_MODE,
    vacuumCleanerSuctionPower: NORMAL_SUCTION,
  });
});

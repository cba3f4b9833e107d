import { describe, expect, it } from 'vitest';
import { actionWith, conditionWith, taskWith, triggerWith } from '../testing/editedRecords';
import { TaskEditLocation, type TaskEditParams } from './taskEdit';
import { generateVacuumInitialState } from './vacuumTaskState';

// In an editor, users choose what a robot vacuum does: start, stop, or return to its dock.

// Numbers of the vacuum's protocol.
const SMART_MODE = 3;
const SPIRAL_MODE = 6;
const RETURN_TO_DOCK = 9;
const STRONG_SUCTION = 1;
const NORMAL_SUCTION = 3;

const starting = { vacuumCleanerStart: true, vacuumCleanerDockStatus: false };
const docking = { vacuumCleanerStart: false, vacuumCleanerDockStatus: true };
const stopping = { vacuumCleanerStart: false, vacuumCleanerDockStatus: false };

describe('the editor for a task of a routine or timer', () => {
  const openTask = (saved: TaskEditParams) => generateVacuumInitialState(TaskEditLocation.EDIT_TASK, saved);

  it('starts the vacuum without beeping if the task is new', () => {
    expect(openTask({})).toEqual({ ...starting, vacuumCleanerBeeping: false });
  });

  it('keeps the saved values', () => {
    const saved = { start: true, mode: SPIRAL_MODE, suctionPower: STRONG_SUCTION, beeping: true };
    expect(openTask(taskWith({ vacuumCleanerTask: saved }))).toEqual({
      ...starting,
      vacuumCleanerMode: SPIRAL_MODE,
      vacuumCleanerSuctionPower: STRONG_SUCTION,
      vacuumCleanerBeeping: true,
    });
  });

  it('still sends the vacuum to its dock', () => {
    const saved = taskWith({ vacuumCleanerTask: { dock: true } });
    expect(openTask(saved)).toEqual({ ...docking, vacuumCleanerBeeping: false });
  });
});

describe('the editor for an automation', () => {
  it('keeps the mode and suction power of a condition', () => {
    const saved = conditionWith({
      cleaning: 'on',
      working_mode: SPIRAL_MODE,
      suction_power: STRONG_SUCTION,
    });
    expect(generateVacuumInitialState(TaskEditLocation.AUTOMATION_EDIT_CONDITION, saved)).toEqual({
      ...starting,
      vacuumCleanerMode: SPIRAL_MODE,
      vacuumCleanerSuctionPower: STRONG_SUCTION,
    });
  });

  it('still sends the vacuum to its dock in an action', () => {
    const saved = actionWith({ working_mode: RETURN_TO_DOCK });
    const fields = generateVacuumInitialState(TaskEditLocation.AUTOMATION_EDIT_ACTION, saved);
    expect(fields).toEqual({ ...docking, vacuumCleanerMode: RETURN_TO_DOCK });
  });

  it('still waits in a trigger until the vacuum returns to its dock, although `cleaning` is "on"', () => {
    const saved = triggerWith({ working_mode: RETURN_TO_DOCK, cleaning: 'on' });
    const fields = generateVacuumInitialState(TaskEditLocation.AUTOMATION_EDIT_TRIGGER, saved);
    expect(fields).toEqual({ ...docking, vacuumCleanerMode: RETURN_TO_DOCK });
  });
});

it('a new voice shortcut stops the vacuum, and has values ready for users who change that to "start"', () => {
  expect(generateVacuumInitialState(TaskEditLocation.SIRI, {})).toEqual({
    ...stopping,
    vacuumCleanerMode: SMART_MODE,
    vacuumCleanerSuctionPower: NORMAL_SUCTION,
  });
});

import { describe, expect, it } from 'vitest';
import {
  actionWith,
  conditionWith,
  type EditedRecord,
  newTask,
  taskWith,
  triggerWith,
} from '../testing/editedRecords';
import {
  NORMAL_SUCTION,
  RETURN_TO_DOCK,
  SMART_MODE,
  SPIRAL_MODE,
  STRONG_SUCTION,
} from '../testing/vacuumModes';
import { TaskEditLocation } from './taskEdit';
import { generateVacuumInitialState } from './vacuumTaskState';

// In an editor, users choose what a robot vacuum does: start, stop, or return to its dock. When the editor opens, its
// fields have the values that were saved.

const open = ({ editor, saved }: EditedRecord) => generateVacuumInitialState(editor, saved);

const starting = { vacuumCleanerStart: true, vacuumCleanerDockStatus: false };
const docking = { vacuumCleanerStart: false, vacuumCleanerDockStatus: true };
const stopping = { vacuumCleanerStart: false, vacuumCleanerDockStatus: false };
const strongSpiral = { vacuumCleanerMode: SPIRAL_MODE, vacuumCleanerSuctionPower: STRONG_SUCTION };

describe('a task of a routine or timer', () => {
  it('starts the vacuum without beeping if it is new', () => {
    expect(open(newTask)).toEqual({ ...starting, vacuumCleanerBeeping: false });
  });

  it('keeps its values', () => {
    const vacuumCleanerTask = { start: true, mode: SPIRAL_MODE, suctionPower: STRONG_SUCTION, beeping: true };
    const fields = open(taskWith({ vacuumCleanerTask }));
    expect(fields).toEqual({ ...starting, ...strongSpiral, vacuumCleanerBeeping: true });
  });

  it('still stops the vacuum', () => {
    const fields = open(taskWith({ vacuumCleanerTask: { start: false } }));
    expect(fields).toEqual({ ...stopping, vacuumCleanerBeeping: false });
  });

  it('still sends the vacuum to its dock', () => {
    const fields = open(taskWith({ vacuumCleanerTask: { dock: true } }));
    expect(fields).toEqual({ ...docking, vacuumCleanerBeeping: false });
  });
});

describe('in an automation,', () => {
  it('a condition keeps its mode and suction power', () => {
    const state = { cleaning: 'on', working_mode: SPIRAL_MODE, suction_power: STRONG_SUCTION } as const;
    expect(open(conditionWith(state))).toEqual({ ...starting, ...strongSpiral });
  });

  it('an action still sends the vacuum to its dock', () => {
    const fields = open(actionWith({ working_mode: RETURN_TO_DOCK }));
    expect(fields).toEqual({ ...docking, vacuumCleanerMode: RETURN_TO_DOCK });
  });

  it('a trigger still waits until the vacuum returns to its dock, although `cleaning` is "on"', () => {
    const fields = open(triggerWith({ working_mode: RETURN_TO_DOCK, cleaning: 'on' }));
    expect(fields).toEqual({ ...docking, vacuumCleanerMode: RETURN_TO_DOCK });
  });
});

it('a new voice shortcut stops the vacuum, and has values ready for users who change that to "start"', () => {
  expect(open({ editor: TaskEditLocation.SIRI, saved: {} })).toEqual({
    ...stopping,
    vacuumCleanerMode: SMART_MODE,
    vacuumCleanerSuctionPower: NORMAL_SUCTION,
  });
});

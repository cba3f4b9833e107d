import { beforeEach, describe, expect, it } from 'vitest';
import { automationWith, taskWith } from '../testing/editedRecords';
import { lampActions } from './lampTaskState';
import { TaskEditLocation, type TaskEditParams } from './taskEdit';
import {
  generateVacuumInitialState,
  type VacuumTaskState,
  vacuumActions,
  vacuumCleanerReducer,
} from './vacuumTaskState';

// In an editor, users choose what a robot vacuum does: start, stop, or return to its dock.

const {
  EDIT_TASK: TASK,
  AUTOMATION_EDIT_TRIGGER: TRIGGER,
  AUTOMATION_EDIT_CONDITION: CONDITION,
  AUTOMATION_EDIT_ACTION: ACTION,
  SIRI: VOICE_SHORTCUT,
} = TaskEditLocation;

// Numbers of the vacuum's protocol.
const SMART_MODE = 3;
const SPIRAL_MODE = 6;
const RETURN_TO_DOCK = 9;
const STRONG_SUCTION = 1;
const NORMAL_SUCTION = 3;

const starting = { vacuumCleanerStart: true, vacuumCleanerDockStatus: false };
const docking = { vacuumCleanerStart: false, vacuumCleanerDockStatus: true };
const stopping = { vacuumCleanerStart: false, vacuumCleanerDockStatus: false };

interface Opened {
  editor: TaskEditLocation;
  saved: TaskEditParams;
  fields: VacuumTaskState;
}

it.each<[string, Opened]>([
  [
    'a new task starts the vacuum, without beeping',
    { editor: TASK, saved: {}, fields: { ...starting, vacuumCleanerBeeping: false } },
  ],
  [
    'a task keeps its values',
    {
      editor: TASK,
      saved: taskWith({
        vacuumCleanerTask: {
          start: true,
          mode: SPIRAL_MODE,
          suctionPower: STRONG_SUCTION,
          beeping: true,
        },
      }),
      fields: {
        ...starting,
        vacuumCleanerMode: SPIRAL_MODE,
        vacuumCleanerSuctionPower: STRONG_SUCTION,
        vacuumCleanerBeeping: true,
      },
    },
  ],
  [
    'a task still sends the vacuum to its dock',
    {
      editor: TASK,
      saved: taskWith({ vacuumCleanerTask: { dock: true } }),
      fields: { ...docking, vacuumCleanerBeeping: false },
    },
  ],
  [
    'a condition keeps its mode and suction power',
    {
      editor: CONDITION,
      saved: automationWith({
        cleaning: 'on',
        working_mode: SPIRAL_MODE,
        suction_power: STRONG_SUCTION,
      }),
      fields: {
        ...starting,
        vacuumCleanerMode: SPIRAL_MODE,
        vacuumCleanerSuctionPower: STRONG_SUCTION,
      },
    },
  ],
  [
    'an action still sends the vacuum to its dock',
    {
      editor: ACTION,
      saved: automationWith({ working_mode: RETURN_TO_DOCK }),
      fields: { ...docking, vacuumCleanerMode: RETURN_TO_DOCK },
    },
  ],
  [
    'a trigger still waits until the vacuum returns to its dock, although it also contains `cleaning`',
    {
      editor: TRIGGER,
      saved: automationWith({ working_mode: RETURN_TO_DOCK, cleaning: 'on' }),
      fields: { ...docking, vacuumCleanerMode: RETURN_TO_DOCK },
    },
  ],
  [
    'a new voice shortcut stops the vacuum, and has values ready for users who change that to "start"',
    {
      editor: VOICE_SHORTCUT,
      saved: {},
      fields: {
        ...stopping,
        vacuumCleanerMode: SMART_MODE,
        vacuumCleanerSuctionPower: NORMAL_SUCTION,
      },
    },
  ],
])('%s', (_, { editor, saved, fields }) => {
  expect(generateVacuumInitialState(editor, saved)).toEqual(fields);
});

describe('a new task', () => {
  let newTask: VacuumTaskState;
  beforeEach(() => {
    newTask = generateVacuumInitialState(TASK, {});
  });

  it('gets the mode that the user chooses', () => {
    const changed = vacuumCleanerReducer(newTask, vacuumActions.setMode(SPIRAL_MODE));
    expect(changed).toEqual({ ...newTask, vacuumCleanerMode: SPIRAL_MODE });
  });

  it('stays the same if the user changes the brightness of lamps', () => {
    expect(vacuumCleanerReducer(newTask, lampActions.setBrightness(50))).toEqual(newTask);
  });
});

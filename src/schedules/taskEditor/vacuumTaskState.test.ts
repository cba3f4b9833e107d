import { expect, it } from 'vitest';
import { actionWith, conditionWith, taskWith, triggerWith } from '../testing/editedRecords';
import {
  NORMAL_SUCTION,
  RETURN_TO_DOCK,
  SMART_MODE,
  SPIRAL_MODE,
  STRONG_SUCTION,
} from '../testing/vacuumProtocol';
import { TaskEditLocation, type TaskEditParams } from './taskEdit';
import { generateVacuumInitialState, type VacuumTaskState } from './vacuumTaskState';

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

it.each<[string, { editor: TaskEditLocation; saved: TaskEditParams; fields: VacuumTaskState }]>([
  [
    'a new task starts the vacuum without beeping',
    { editor: EDIT_TASK, saved: {}, fields: { ...starting, vacuumCleanerBeeping: false } },
  ],
  [
    'a task keeps its values',
    {
      editor: EDIT_TASK,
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
    'a task still stops the vacuum',
    {
      editor: EDIT_TASK,
      saved: taskWith({ vacuumCleanerTask: { start: false } }),
      fields: { ...stopping, vacuumCleanerBeeping: false },
    },
  ],
  [
    'a task still sends the vacuum to its dock',
    {
      editor: EDIT_TASK,
      saved: taskWith({ vacuumCleanerTask: { dock: true } }),
      fields: { ...docking, vacuumCleanerBeeping: false },
    },
  ],
  [
    'a condition keeps its mode and suction power',
    {
      editor: CONDITION,
      saved: conditionWith({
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
      saved: actionWith({ working_mode: RETURN_TO_DOCK }),
      fields: { ...docking, vacuumCleanerMode: RETURN_TO_DOCK },
    },
  ],
  [
    'a trigger still waits until the vacuum returns to its dock, although `cleaning` is "on"',
    {
      editor: TRIGGER,
      saved: triggerWith({ working_mode: RETURN_TO_DOCK, cleaning: 'on' }),
      fields: { ...docking, vacuumCleanerMode: RETURN_TO_DOCK },
    },
  ],
  [
    'a new voice shortcut stops the vacuum, and has values ready for users who change that to "start"',
    {
      editor: SIRI,
      saved: {},
      fields: {
        ...stopping,
        vacuumCleanerMode: SMART_MODE,
        vacuumCleanerSuctionPower: NORMAL_SUCTION,
      },
    },
  ],
])('in its editor, %s', (_, { editor, saved, fields }) => {
  expect(generateVacuumInitialState(editor, saved)).toEqual(fields);
});

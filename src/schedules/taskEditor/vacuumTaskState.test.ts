import { expect, it } from 'vitest';
import {
  NORMAL_SUCTION,
  RETURN_TO_DOCK,
  SMART_MODE,
  SPIRAL_MODE,
  STRONG_SUCTION,
} from '../testing/applianceModes';
import {
  actionWith,
  conditionWith,
  type EditedRecord,
  newTask,
  taskWith,
  triggerWith,
} from '../testing/editedRecords';
import { TaskEditLocation } from './taskEdit';
import { generateVacuumInitialState, type VacuumTaskState } from './vacuumTaskState';

// In an editor, users choose what a robot vacuum does: start, stop, or return to its dock.

const starting = { vacuumCleanerStart: true, vacuumCleanerDockStatus: false };
const docking = { vacuumCleanerStart: false, vacuumCleanerDockStatus: true };
const stopping = { vacuumCleanerStart: false, vacuumCleanerDockStatus: false };

it.each<[string, { record: EditedRecord; fields: VacuumTaskState }]>([
  [
    'a new task starts the vacuum without beeping',
    {
      record: newTask,
      fields: { ...starting, vacuumCleanerBeeping: false },
    },
  ],
  [
    'a task keeps its values',
    {
      record: taskWith({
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
      record: taskWith({ vacuumCleanerTask: { start: false } }),
      fields: { ...stopping, vacuumCleanerBeeping: false },
    },
  ],
  [
    'a task still sends the vacuum to its dock',
    {
      record: taskWith({ vacuumCleanerTask: { dock: true } }),
      fields: { ...docking, vacuumCleanerBeeping: false },
    },
  ],
  [
    'a condition keeps its mode and suction power',
    {
      record: conditionWith({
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
      record: actionWith({ working_mode: RETURN_TO_DOCK }),
      fields: { ...docking, vacuumCleanerMode: RETURN_TO_DOCK },
    },
  ],
  [
    'a trigger still waits until the vacuum returns to its dock, although `cleaning` is "on"',
    {
      record: triggerWith({ working_mode: RETURN_TO_DOCK, cleaning: 'on' }),
      fields: { ...docking, vacuumCleanerMode: RETURN_TO_DOCK },
    },
  ],
  [
    'a new voice shortcut stops the vacuum, and has values ready for users who change that to "start"',
    {
      record: { editor: TaskEditLocation.SIRI, saved: {} },
      fields: {
        ...stopping,
        vacuumCleanerMode: SMART_MODE,
        vacuumCleanerSuctionPower: NORMAL_SUCTION,
      },
    },
  ],
])('in its editor, %s', (_, { record, fields }) => {
  expect(generateVacuumInitialState(record.editor, record.saved)).toEqual(fields);
});

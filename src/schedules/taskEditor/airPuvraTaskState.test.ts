import { expect, it } from 'vitest';
import { LOWEST_FAN_LEVEL, SLEEP_MODE } from '../testing/applianceModes';
import {
  actionWith,
  conditionWith,
  type EditedRecord,
  newTask,
  taskWith,
  triggerWith,
} from '../testing/editedRecords';
import { type AirPuvraTaskState, generateAirPuvraInitialState } from './airPuvraTaskState';

/*
 * In an editor, users choose what an air purifier does. When it opens, its fields have the values that were saved.
 *
 * The fields have one number for each mode. Automations store the same modes with two numbers: `run_mode` for automatic,
 * sleep and pet mode, and `p_level` for the three levels of the fan.
 */

const defaults = { power: true, runningModeActive: false, powerOffOption: false };

it.each<[string, { record: EditedRecord; fields: AirPuvraTaskState }]>([
  [
    'a new task starts the purifier for 10 minutes, without a certain mode',
    { record: newTask, fields: { ...defaults, duration: 10 } },
  ],
  [
    'a task keeps its values',
    {
      record: taskWith({
        airPuvraTask: {
          power: true,
          sceneId: 0, // no scene
          runningModeActive: true,
          runningMode: SLEEP_MODE,
          duration: 30,
          powerOffOption: true,
        },
      }),
      fields: {
        power: true,
        runningModeActive: true,
        runningMode: SLEEP_MODE,
        duration: 30,
        powerOffOption: true,
      },
    },
  ],
  [
    'an action keeps its mode',
    {
      record: actionWith({ run_mode: 2 }), // sleep mode
      fields: { ...defaults, runningModeActive: true, runningMode: SLEEP_MODE },
    },
  ],
  [
    'a trigger keeps the level of the fan',
    {
      record: triggerWith({ run_mode: 0, p_level: 1 }), // the lowest level
      fields: { ...defaults, runningModeActive: true, runningMode: LOWEST_FAN_LEVEL },
    },
  ],
  [
    'an action that switches the purifier off has no mode',
    { record: actionWith({ status: 'off' }), fields: { ...defaults, power: false } },
  ],
  [
    'a condition loses its state, because conditions don’t support purifiers',
    {
      record: conditionWith({ status: 'off', run_mode: 2 }),
      fields: { ...defaults, duration: 10 }, // only tasks use the duration
    },
  ],
])('in its editor, %s', (_, { record, fields }) => {
  expect(generateAirPuvraInitialState(record.editor, record.saved)).toEqual(fields);
});

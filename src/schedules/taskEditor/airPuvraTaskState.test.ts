import { expect, it } from 'vitest';
import { actionWith, conditionWith, triggerWith } from '../testing/editedRecords';
import { type AirPuvraTaskState, generateAirPuvraInitialState } from './airPuvraTaskState';
import { TaskEditLocation, type TaskEditParams } from './taskEdit';

const {
  EDIT_TASK,
  AUTOMATION_EDIT_ACTION: ACTION,
  AUTOMATION_EDIT_TRIGGER: TRIGGER,
  AUTOMATION_EDIT_CONDITION: CONDITION,
} = TaskEditLocation;

// In an editor, users choose what an air purifier does. When it opens, its fields have the values that were saved.

/*
 * The fields have one number for each mode. Automations store the same modes with two numbers: `run_mode` for automatic,
 * sleep and pet mode, and `p_level` for the three levels of the fan.
 */
const LOWEST_LEVEL = 2;
const SLEEP_MODE = 6;

const defaults = { power: true, runningModeActive: false, powerOffOption: false };

it.each<[string, { editor: TaskEditLocation; saved: TaskEditParams; fields: AirPuvraTaskState }]>([
  [
    'a new task starts the purifier for 10 minutes, without a certain mode',
    { editor: EDIT_TASK, saved: {}, fields: { ...defaults, duration: 10 } },
  ],
  [
    'an action keeps its mode',
    {
      editor: ACTION,
      saved: actionWith({ run_mode: 2 }), // sleep mode
      fields: { ...defaults, runningModeActive: true, runningMode: SLEEP_MODE },
    },
  ],
  [
    'a trigger keeps the level of the fan',
    {
      editor: TRIGGER,
      saved: triggerWith({ run_mode: 0, p_level: 1 }), // the lowest level
      fields: { ...defaults, runningModeActive: true, runningMode: LOWEST_LEVEL },
    },
  ],
  [
    'an action that switches the purifier off has no mode',
    { editor: ACTION, saved: actionWith({ status: 'off' }), fields: { ...defaults, power: false } },
  ],
  [
    'a condition loses its state, because conditions don’t support purifiers',
    {
      editor: CONDITION,
      saved: conditionWith({ status: 'off', run_mode: 2 }),
      fields: { ...defaults, duration: expect.anything() }, // only tasks use the duration
    },
  ],
])('in its editor, %s', (_, { editor, saved, fields }) => {
  expect(generateAirPuvraInitialState(editor, saved)).toEqual(fields);
});

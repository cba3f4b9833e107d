import { expect, it } from 'vitest';
import { automationWith } from '../testing/editedRecords';
import { type AirPuvraTaskState, generateAirPuvraInitialState } from './airPuvraTaskState';
import { TaskEditLocation, type TaskEditParams } from './taskEdit';

/*
 * The fields for air purifiers have one number for each mode. Automations store the same modes with two numbers:
 * `run_mode` for automatic, sleep and pet mode, and `p_level` for the three levels of the fan.
 */
const LOWEST_LEVEL = 2;
const SLEEP_MODE = 6;

const {
  EDIT_TASK: TASK,
  AUTOMATION_EDIT_TRIGGER: TRIGGER,
  AUTOMATION_EDIT_CONDITION: CONDITION,
  AUTOMATION_EDIT_ACTION: ACTION,
} = TaskEditLocation;

const withoutMode = { power: true, runningModeActive: false, powerOffOption: false };

interface Opened {
  editor: TaskEditLocation;
  saved: TaskEditParams;
  fields: AirPuvraTaskState;
}

it.each<[string, Opened]>([
  [
    'a new task starts a purifier for 10 minutes, without a certain mode',
    { editor: TASK, saved: {}, fields: { ...withoutMode, duration: 10 } },
  ],
  [
    'an action keeps its mode',
    {
      editor: ACTION,
      saved: automationWith({ run_mode: 2 }),
      fields: { ...withoutMode, runningModeActive: true, runningMode: SLEEP_MODE },
    },
  ],
  [
    'a trigger keeps the level of the fan',
    {
      editor: TRIGGER,
      saved: automationWith({ run_mode: 0, p_level: 1 }),
      fields: { ...withoutMode, runningModeActive: true, runningMode: LOWEST_LEVEL },
    },
  ],
  [
    'an action that switches the purifier off has no mode',
    { editor: ACTION, saved: automationWith({ status: 'off' }), fields: { ...withoutMode, power: false } },
  ],
  [
    'a condition loses its state, because conditions don’t support purifiers',
    {
      editor: CONDITION,
      saved: automationWith({ status: 'off', run_mode: 2 }),
      fields: { ...withoutMode, duration: 10 },
    },
  ],
])('%s', (_, { editor, saved, fields }) => {
  expect(generateAirPuvraInitialState(editor, saved)).toEqual(fields);
});

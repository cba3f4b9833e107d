import { expect, it } from 'vitest';
import { actionWith, conditionWith, triggerWith } from '../testing/editedRecords';
import { generateAirPuvraInitialState } from './airPuvraTaskState';
import { TaskEditLocation } from './taskEdit';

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

it('a new task starts a purifier for 10 minutes, without a certain mode', () => {
  const fields = generateAirPuvraInitialState(EDIT_TASK, {});
  expect(fields).toEqual({ ...defaults, duration: 10 });
});

it('an action keeps its mode', () => {
  const sleepMode = { run_mode: 2 };
  const fields = generateAirPuvraInitialState(ACTION, actionWith(sleepMode));
  expect(fields).toEqual({ ...defaults, runningModeActive: true, runningMode: SLEEP_MODE });
});

it('a trigger keeps the level of the fan', () => {
  const lowestLevel = { run_mode: 0, p_level: 1 };
  const fields = generateAirPuvraInitialState(TRIGGER, triggerWith(lowestLevel));
  expect(fields).toEqual({ ...defaults, runningModeActive: true, runningMode: LOWEST_LEVEL });
});

it('an action that switches the purifier off has no mode', () => {
  const fields = generateAirPuvraInitialState(ACTION, actionWith({ status: 'off' }));
  expect(fields).toEqual({ ...defaults, power: false });
});

it('a condition loses its state, because conditions don’t support purifiers', () => {
  const fields = generateAirPuvraInitialState(CONDITION, conditionWith({ status: 'off', run_mode: 2 }));
  expect(fields).toEqual({ ...defaults, duration: expect.anything() }); // only tasks use the duration
});

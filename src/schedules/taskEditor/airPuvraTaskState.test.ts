import { expect, it } from 'vitest';
import { actionWith, conditionWith, triggerWith } from '../testing/editedRecords';
import { generateAirPuvraInitialState } from './airPuvraTaskState';
import { TaskEditLocation } from './taskEdit';

// In an editor, users choose what an air purifier does. When it opens, its fields have the values that were saved.

/*
 * The fields have one number for each mode. Automations store the same modes with two numbers: `run_mode` for automatic,
 * sleep and pet mode, and `p_level` for the three levels of the fan.
 */
const LOWEST_LEVEL = 2;
const SLEEP_MODE = 6;

it('a new task starts a purifier for 10 minutes, without a certain mode', () => {
  expect(generateAirPuvraInitialState(TaskEditLocation.EDIT_TASK, {})).toEqual({
    power: true,
    runningModeActive: false,
    duration: 10,
    powerOffOption: false,
  });
});

it('an action keeps its mode', () => {
  const saved = actionWith({ run_mode: 2 });
  expect(generateAirPuvraInitialState(TaskEditLocation.AUTOMATION_EDIT_ACTION, saved)).toEqual({
    power: true,
    runningModeActive: true,
    runningMode: SLEEP_MODE,
    powerOffOption: false,
  });
});

it('a trigger keeps the level of the fan', () => {
  const saved = triggerWith({ run_mode: 0, p_level: 1 });
  expect(generateAirPuvraInitialState(TaskEditLocation.AUTOMATION_EDIT_TRIGGER, saved)).toEqual({
    power: true,
    runningModeActive: true,
    runningMode: LOWEST_LEVEL,
    powerOffOption: false,
  });
});

it('an action that switches the purifier off has no mode', () => {
  const saved = actionWith({ status: 'off' });
  expect(generateAirPuvraInitialState(TaskEditLocation.AUTOMATION_EDIT_ACTION, saved)).toEqual({
    power: false,
    runningModeActive: false,
    powerOffOption: false,
  });
});

it('a condition loses its state, because conditions don’t support purifiers', () => {
  const saved = conditionWith({ status: 'off', run_mode: 2 });
  expect(generateAirPuvraInitialState(TaskEditLocation.AUTOMATION_EDIT_CONDITION, saved)).toEqual({
    power: true,
    runningModeActive: false,
    duration: expect.anything(), // not used, because only tasks have a duration
    powerOffOption: false,
  });
});

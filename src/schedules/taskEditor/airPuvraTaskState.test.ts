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

const switchedOn = { power: true, runningModeActive: false, powerOffOption: false };

it('a new task starts a purifier for 10 minutes, without a certain mode', () => {
  const fields = generateAirPuvraInitialState(TaskEditLocation.EDIT_TASK, {});
  expect(fields).toEqual({ ...switchedOn, duration: 10 });
});

it('an action keeps its mode', () => {
  const sleepMode = { run_mode: 2 };
  const fields = generateAirPuvraInitialState(...actionWith(sleepMode));
  expect(fields).toEqual({ ...switchedOn, runningModeActive: true, runningMode: SLEEP_MODE });
});

it('a trigger keeps the level of the fan', () => {
  const lowestLevel = { run_mode: 0, p_level: 1 };
  const fields = generateAirPuvraInitialState(...triggerWith(lowestLevel));
  expect(fields).toEqual({ ...switchedOn, runningModeActive: true, runningMode: LOWEST_LEVEL });
});

it('an action that switches the purifier off has no mode', () => {
  const fields = generateAirPuvraInitialState(...actionWith({ status: 'off' }));
  expect(fields).toEqual({ ...switchedOn, power: false });
});

it('a condition loses its state, because conditions don’t support purifiers', () => {
  const fields = generateAirPuvraInitialState(...conditionWith({ status: 'off', run_mode: 2 }));
  expect(fields).toEqual({ ...switchedOn, duration: expect.anything() }); // only tasks use the duration
});

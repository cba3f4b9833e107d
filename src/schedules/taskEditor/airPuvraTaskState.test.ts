import { describe, expect, it } from 'vitest';
import {
  actionWith,
  conditionWith,
  type EditedRecord,
  newTask,
  taskWith,
  triggerWith,
} from '../testing/editedRecords';
import { generateAirPuvraInitialState } from './airPuvraTaskState';

// In an editor, users choose what an air purifier does. When it opens, its fields have the values that were saved.

const open = ({ editor, saved }: EditedRecord) => generateAirPuvraInitialState(editor, saved);

// The numbers that tasks and the fields use for these modes.
const LOWEST_FAN_LEVEL = 2;
const SLEEP_MODE = 6;

const defaults = { power: true, runningModeActive: false, powerOffOption: false };

describe('a task of a routine or timer', () => {
  it('starts the purifier for 10 minutes, without a certain mode, if it is new', () => {
    expect(open(newTask)).toEqual({ ...defaults, duration: 10 });
  });

  it('keeps its values', () => {
    const values = {
      power: true,
      runningModeActive: true,
      runningMode: SLEEP_MODE,
      duration: 30,
      powerOffOption: true,
    };
    const NO_SCENE = 0;
    expect(open(taskWith({ airPuvraTask: { ...values, sceneId: NO_SCENE } }))).toEqual(values);
  });
});

// The fields have one number for each mode. Automations store the same modes with two numbers: `run_mode` for automatic,
// sleep and pet mode, and `p_level` for the three levels of the fan.
describe('in an automation,', () => {
  it('an action keeps its mode', () => {
    const sleep = { run_mode: 2 } as const;
    const fields = open(actionWith(sleep));
    expect(fields).toEqual({ ...defaults, runningModeActive: true, runningMode: SLEEP_MODE });
  });

  it('a trigger keeps the level of the fan', () => {
    const lowestLevel = { run_mode: 0, p_level: 1 } as const;
    const fields = open(triggerWith(lowestLevel));
    expect(fields).toEqual({ ...defaults, runningModeActive: true, runningMode: LOWEST_FAN_LEVEL });
  });

  it('an action that switches the purifier off has no mode', () => {
    expect(open(actionWith({ status: 'off' }))).toEqual({ ...defaults, power: false });
  });

  it('a condition loses its state, because conditions don’t support purifiers', () => {
    const fields = open(conditionWith({ status: 'off', run_mode: 2 }));
    expect(fields).toEqual({ ...defaults, duration: 10 }); // only tasks use the duration
  });
});

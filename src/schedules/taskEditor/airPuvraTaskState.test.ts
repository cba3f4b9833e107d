import { describe, expect, it } from 'vitest';
import { automationWith } from '../testing/editedRecords';
import { generateAirPuvraInitialState } from './airPuvraTaskState';
import { TaskEditLocation } from './taskEdit';

const { EDIT_TASK, AUTOMATION_EDIT_ACTION, AUTOMATION_EDIT_TRIGGER, AUTOMATION_EDIT_CONDITION } =
  TaskEditLocation;

/** Numbers of the purifier's protocol. Automations store other ones for the same modes. */
const SLEEP_MODE = 6;
const LOWEST_LEVEL = 2;

describe('the air purifier fields', () => {
  it('of a new task start the purifier for 10 minutes', () => {
    expect(generateAirPuvraInitialState(EDIT_TASK, {})).toMatchObject({
      power: true,
      duration: 10,
      runningModeActive: false,
    });
  });

  it('of an action have its mode', () => {
    const sleepMode = automationWith({ run_mode: 2 });

    expect(generateAirPuvraInitialState(AUTOMATION_EDIT_ACTION, sleepMode)).toMatchObject({
      runningMode: SLEEP_MODE,
      runningModeActive: true,
    });
  });

  it('of a trigger have its fan level', () => {
    const lowestLevel = automationWith({ run_mode: 0, p_level: 1 });

    expect(generateAirPuvraInitialState(AUTOMATION_EDIT_TRIGGER, lowestLevel)).toMatchObject({
      runningMode: LOWEST_LEVEL,
    });
  });

  it('of an action that switches the purifier off have no mode', () => {
    const off = automationWith({ status: 'off' });

    expect(generateAirPuvraInitialState(AUTOMATION_EDIT_ACTION, off)).toMatchObject({
      power: false,
      runningModeActive: false,
    });
  });

  it('of a condition ignore its state, because conditions don’t support purifiers', () => {
    const offInSleepMode = automationWith({ status: 'off', run_mode: 2 });

    expect(generateAirPuvraInitialState(AUTOMATION_EDIT_CONDITION, offInSleepMode)).toMatchObject({
      power: true,
      runningModeActive: false,
    });
  });
});

import { describe, expect, it } from 'vitest';
import type { DeviceServiceState } from '#/devices/schedules/automation';
import { automationWith } from '../testing/editedRecords';
import { generateAirPuvraInitialState } from './airPuvraTaskState';
import { TaskEditLocation } from './taskEdit';

/*
 * The fields for air purifiers have one number for each mode. Automations store the same modes with two numbers:
 * `run_mode` for automatic, sleep and pet mode, and `p_level` for the three levels of the fan.
 */
const fieldOfLowestLevel = 2;
const fieldOfSleepMode = 6;

it('a new task starts a purifier for 10 minutes, without a certain mode', () => {
  expect(generateAirPuvraInitialState(TaskEditLocation.EDIT_TASK, {})).toMatchObject({
    power: true,
    duration: 10,
    runningModeActive: false,
  });
});

describe('in an automation, the fields for a purifier', () => {
  it('have its mode', () => {
    const sleepMode = { run_mode: 2 };
    expect(openAction(sleepMode)).toMatchObject({ runningMode: fieldOfSleepMode, runningModeActive: true });
  });

  it('have the level of its fan', () => {
    const lowestLevel = { run_mode: 0, p_level: 1 };
    expect(openTrigger(lowestLevel)).toMatchObject({ runningMode: fieldOfLowestLevel });
  });

  it('have no mode if the purifier is switched off', () => {
    expect(openAction({ status: 'off' })).toMatchObject({ power: false, runningModeActive: false });
  });

  it('ignore the saved state in a condition, because conditions don’t support purifiers', () => {
    const offInSleepMode = { status: 'off', run_mode: 2 } as const;
    expect(openCondition(offInSleepMode)).toMatchObject({ power: true, runningModeActive: false });
  });
});

function openAction(saved: DeviceServiceState) {
  return generateAirPuvraInitialState(TaskEditLocation.AUTOMATION_EDIT_ACTION, automationWith(saved));
}

function openTrigger(saved: DeviceServiceState) {
  return generateAirPuvraInitialState(TaskEditLocation.AUTOMATION_EDIT_TRIGGER, automationWith(saved));
}

function openCondition(saved: DeviceServiceState) {
  return generateAirPuvraInitialState(TaskEditLocation.AUTOMATION_EDIT_CONDITION, automationWith(saved));
}

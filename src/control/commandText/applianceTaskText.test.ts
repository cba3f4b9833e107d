/*
 * Checks the command texts that the converters for vacuums, purifiers and fish feeders build from
 * a stored task. Each case compares the whole text, so the order of the commands counts as well as
 * their values. Only the purifier's converter reads the list of effects, where it finds a scenario
 * by its id; the other two get an empty list.
 */
import { describe, expect, it } from 'vitest';
import type { AirPuvraTask, VacuumCleanerTask } from '#/devices/schedules/scheduleTask';
import {
  RETURN_VACUUM_TO_DOCK,
  START_VACUUM,
  STOP_VACUUM,
  SWITCH_PURIFIER_OFF,
} from '#/devices/testing/deviceCommands';
import { fishFeederText, purifierText, vacuumText } from './taskText';

// The task of a routine or timer is sent to its device as a text with several commands.

describe('a vacuum', () => {
  // The converter joins the settings in this fixed order, whatever the order of the task's fields.
  const MODE_3_SUCTION_2_AND_BEEP = 'w 3;sp 2;b 1;';

  it.each<[string, { task: VacuumCleanerTask; commands: string }]>([
    ['returns to its dock', { task: { dock: true }, commands: RETURN_VACUUM_TO_DOCK }],
    [
      'starts with all its settings',
      {
        task: { start: true, mode: 3, suctionPower: 2, beeping: true },
        commands: START_VACUUM + MODE_3_SUCTION_2_AND_BEEP,
      },
    ],
    ['stops', { task: { start: false }, commands: STOP_VACUUM }],
  ])('%s', (_, { task, commands }) => {
    expect(vacuumText({ vacuumCleanerTask: task }, [])).toBe(commands);
  });
});

describe('an air purifier', () => {
  // "rm 5 30" runs it in mode 5 for 30 minutes, and "p" waits until they are over, in milliseconds.
  const RUN_IN_USUAL_MODE_FOR_10_MINUTES = 'rm 1 10;p 600000;';
  // The pause is the duration in milliseconds: 30 * 60,000 = 1,800,000.
  const RUN_IN_MODE_5_FOR_30_MINUTES = 'rm 5 30;p 1800000;';
  /** What exactly the scenario does doesn't matter here. */
  const scenario = { id: 201, label: '', colors: [], commands: 'rm 7 7;p 420000;' };

  // The power must be on here, because without it the converter returns the switch-off command
  // before it looks at a mode or scenario. There is no duration, so a case that expects a run in a
  // mode has to bring its own.
  const defaultTask = { power: true, runningModeActive: false, sceneId: 0, powerOffOption: false };

  it.each<[string, { task: Partial<AirPuvraTask>; commands: string }]>([
    [
      'runs in its usual mode if the task has neither a mode nor a scenario',
      {
        task: { runningModeActive: false, sceneId: 0, duration: 10 },
        commands: RUN_IN_USUAL_MODE_FOR_10_MINUTES,
      },
    ],
    [
      'runs in the chosen mode if that is active, even if the task also has a scenario',
      {
        task: { runningModeActive: true, runningMode: 5, duration: 30, sceneId: 201 },
        commands: RUN_IN_MODE_5_FOR_30_MINUTES,
      },
    ],
    [
      'runs the chosen scenario if the mode of the task isn’t active',
      {
        task: { runningModeActive: false, runningMode: 5, duration: 30, sceneId: 201 },
        commands: scenario.commands,
      },
    ],
    [
      'is switched off after its run if the task includes that',
      {
        task: { runningModeActive: true, runningMode: 5, duration: 30, sceneId: 201, powerOffOption: true },
        commands: RUN_IN_MODE_5_FOR_30_MINUTES + SWITCH_PURIFIER_OFF,
      },
    ],
    [
      'doesn’t run in a mode without a duration, but is switched off as the task says',
      {
        task: { runningModeActive: true, runningMode: 5, powerOffOption: true },
        commands: SWITCH_PURIFIER_OFF,
      },
    ],
    [
      'is switched off at once, even if the task still has a duration',
      { task: { power: false, duration: 10 }, commands: SWITCH_PURIFIER_OFF },
    ],
  ])('%s', (_, { task, commands }) => {
    // The fields of the case come last, so they replace the defaults. A sceneId of 201 matches the
    // only scenario in the list, and 0 means that none is chosen.
    expect(purifierText({ airPuvraTask: { ...defaultTask, ...task } }, [scenario])).toBe(commands);
  });

  // A missing part counts as power that is off, whereas the vacuum's converter returns an empty
  // text for a missing part.
  it('is switched off if the task has no part for purifiers', () => {
    expect(purifierText({}, [scenario])).toBe(SWITCH_PURIFIER_OFF);
  });
});

it('a fish feeder gives some portions', () => {
  const GIVE_TWO_PORTIONS = 'fq 2;';
  expect(fishFeederText({ fishFeederTask: { feedAmount: 2 } }, [])).toBe(GIVE_TWO_PORTIONS);
});

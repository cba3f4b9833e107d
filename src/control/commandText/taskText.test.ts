import { describe, expect, it } from 'vitest';
import type { AirPuvraTask, LampTask, VacuumCleanerTask } from '#/devices/schedules/scheduleTask';
import {
  DIM_TO_HALF,
  RETURN_VACUUM_TO_DOCK,
  repeatFromCommand,
  START_VACUUM,
  STOP_VACUUM,
  SWITCH_OFF,
  SWITCH_ON,
  SWITCH_PURIFIER_OFF,
} from '#/devices/testing/deviceCommands';
import { fishFeederText, newerLampText, olderLampText, purifierText, vacuumText } from './taskText';

// The task of a routine or timer is sent to its device as a list of commands, each of which ends with a semicolon. For
// example, SWITCH_ON + DIM_TO_HALF is "s 1;gbr 127 500;p 500;".

// What exactly these two do doesn't matter here.
const scene = { id: 105, label: '', colors: [], commands: '5ch 1 2 3 4 5 6 7;p 8;' };
const scenario = { id: 201, label: '', colors: [], commands: 'rm 7 7;p 420000;' };
const effects = [scene, scenario];

describe('a lamp', () => {
  const convertForOlderBoard = (lampTask: LampTask) => olderLampText({ lampTask }, effects);
  const convertForNewerBoard = (lampTask: LampTask) => newerLampText({ lampTask }, effects);

  it('is switched on and dimmed', () => {
    const task = { power: true, brightness: 50, sceneId: 0 };
    expect(convertForOlderBoard(task)).toBe(SWITCH_ON + DIM_TO_HALF);
  });

  it('is switched off', () => {
    const task = { power: false, brightness: 0, sceneId: 0 };
    expect(convertForNewerBoard(task)).toBe(SWITCH_OFF);
  });

  it('does nothing without a task', () => {
    expect(olderLampText({}, effects)).toBe('');
  });

  describe('that plays a scene', () => {
    const playScene = { power: true, brightness: 50, sceneId: scene.id };

    it('keeps the scene’s own brightness if its board is older', () => {
      const REPEAT_SCENE = repeatFromCommand(2); // 0 is the schedule, which is added later, and 1 is SWITCH_ON
      expect(convertForOlderBoard(playScene)).toBe(SWITCH_ON + scene.commands + REPEAT_SCENE);
    });

    it('is dimmed first if its board is newer', () => {
      const REPEAT_PAUSE_AND_SCENE = repeatFromCommand(3); // DIM_TO_HALF fades (2) and pauses (3)
      expect(convertForNewerBoard(playScene)).toBe(
        SWITCH_ON + DIM_TO_HALF + scene.commands + REPEAT_PAUSE_AND_SCENE,
      );
    });

    it('is only switched on if the scene doesn’t exist', () => {
      const playMissingScene = { power: true, brightness: 0, sceneId: 199 };
      const REPEAT_SWITCH_ON = repeatFromCommand(1); // changes nothing
      expect(convertForOlderBoard(playMissingScene)).toBe(SWITCH_ON + REPEAT_SWITCH_ON);
    });
  });
});

describe('a vacuum', () => {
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
    expect(vacuumText({ vacuumCleanerTask: task }, effects)).toBe(commands);
  });
});

describe('an air purifier', () => {
  // "rm 5 30" runs it in mode 5 for 30 minutes, and "p" waits until they are over, in milliseconds.
  const RUN_IN_USUAL_MODE_FOR_10_MINUTES = 'rm 1 10;p 600000;';
  const RUN_IN_MODE_5_FOR_30_MINUTES = 'rm 5 30;p 1800000;';
  /** The fields that a task has unless its row says something else. */
  const defaultTask = { power: true, sceneId: 0, runningModeActive: false, powerOffOption: false };
  const modeAndScenario = { runningMode: 5, duration: 30, sceneId: scenario.id };

  it.each<[string, { task: Partial<AirPuvraTask>; commands: string }]>([
    [
      'runs in its usual mode if the task has only a duration',
      { task: { duration: 10 }, commands: RUN_IN_USUAL_MODE_FOR_10_MINUTES },
    ],
    [
      'runs in the chosen mode if that is active',
      { task: { ...modeAndScenario, runningModeActive: true }, commands: RUN_IN_MODE_5_FOR_30_MINUTES },
    ],
    [
      'runs the chosen scenario if no mode is active',
      { task: { ...modeAndScenario, runningModeActive: false }, commands: scenario.commands },
    ],
    [
      'is switched off after its run if the task includes that',
      {
        task: { ...modeAndScenario, runningModeActive: true, powerOffOption: true },
        commands: RUN_IN_MODE_5_FOR_30_MINUTES + SWITCH_PURIFIER_OFF,
      },
    ],
    [
      'is only switched off if the active mode has no duration',
      {
        task: { runningMode: 5, runningModeActive: true, powerOffOption: true },
        commands: SWITCH_PURIFIER_OFF,
      },
    ],
    ['is switched off', { task: { power: false, duration: 10 }, commands: SWITCH_PURIFIER_OFF }],
  ])('%s', (_, { task, commands }) => {
    expect(purifierText({ airPuvraTask: { ...defaultTask, ...task } }, effects)).toBe(commands);
  });

  // Unlike a lamp, which does nothing without a task.
  it('is switched off if the task has no part for purifiers', () => {
    expect(purifierText({}, effects)).toBe(SWITCH_PURIFIER_OFF);
  });
});

it('a fish feeder gives some portions', () => {
  const GIVE_TWO_PORTIONS = 'fq 2;';
  expect(fishFeederText({ fishFeederTask: { feedAmount: 2 } }, effects)).toBe(GIVE_TWO_PORTIONS);
});

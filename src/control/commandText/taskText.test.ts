import { describe, expect, it } from 'vitest';
import type { AirPuvraTask, LampTask, VacuumCleanerTask } from '#/devices/schedules/scheduleTask';
import {
  DIM_TO_HALF,
  repeatFromCommand,
  SWITCH_OFF,
  SWITCH_ON,
  SWITCH_PURIFIER_OFF,
} from '#/devices/testing/scripts';
import { newerLampText, olderLampText, purifierText, vacuumText } from './taskText';

// The task of a routine or timer is sent to its device as a text with several commands.

/** What exactly the scene does doesn't matter here. */
const scene = { id: 105, label: '', colors: [], commands: '5ch 1 2 3 4 5 6 7;p 8;' };

const textForOlderLamp = (lampTask: LampTask) => olderLampText({ lampTask }, [scene]);
const textForNewerLamp = (lampTask: LampTask) => newerLampText({ lampTask }, [scene]);

// "s 1;" switches a lamp on, and "gbr 127 500;p 500;" dims it to half and waits until that is done.
describe('a lamp', () => {
  it('is switched on and dimmed', () => {
    const task = { power: true, brightness: 50, sceneId: 0 };
    expect(textForOlderLamp(task)).toBe(SWITCH_ON + DIM_TO_HALF);
  });

  it('is switched off', () => {
    const task = { power: false, brightness: 0, sceneId: 0 };
    expect(textForNewerLamp(task)).toBe(SWITCH_OFF);
  });

  it('does nothing without a task', () => {
    expect(olderLampText({}, [scene])).toBe('');
  });
});

// Lamps repeat a scene for ever: their last command jumps back to an earlier one, by its number. Command 0 is the time
// of the routine or timer, which is added later, and command 1 is SWITCH_ON.
describe('a lamp that plays a scene', () => {
  const playScene = { power: true, brightness: 50, sceneId: scene.id };

  it('keeps the scene’s own brightness if it is an older lamp', () => {
    const REPEAT_SCENE = repeatFromCommand(2);
    expect(textForOlderLamp(playScene)).toBe(SWITCH_ON + scene.commands + REPEAT_SCENE);
  });

  it('is dimmed first if it is a newer lamp', () => {
    // DIM_TO_HALF consists of the commands 2 and 3. The second one is a short pause, whose repetition does no harm.
    const REPEAT_PAUSE_AND_SCENE = repeatFromCommand(3);
    expect(textForNewerLamp(playScene)).toBe(
      SWITCH_ON + DIM_TO_HALF + scene.commands + REPEAT_PAUSE_AND_SCENE,
    );
  });

  it('is only switched on if the scene doesn’t exist', () => {
    const playMissingScene = { power: true, brightness: 0, sceneId: 199 };
    const REPEAT_SWITCH_ON = repeatFromCommand(1); // changes nothing, because the lamp is already on
    expect(textForOlderLamp(playMissingScene)).toBe(SWITCH_ON + REPEAT_SWITCH_ON);
  });
});

// "s" starts or stops a vacuum, "w" sets its working mode, "sp" its suction power, and "b" makes it beep.
describe('a vacuum', () => {
  const textOf = (task: VacuumCleanerTask) => vacuumText({ vacuumCleanerTask: task }, []);

  it('starts with all its settings', () => {
    const task = { start: true, mode: 3, suctionPower: 2, beeping: true };
    expect(textOf(task)).toBe('s 1;w 3;sp 2;b 1;');
  });

  it('stops', () => {
    expect(textOf({ start: false })).toBe('s 0;');
  });

  it('returns to its dock, which is working mode 9', () => {
    expect(textOf({ dock: true })).toBe('w 9;');
  });
});

// "rm 5 30" runs a purifier in mode 5 for 30 minutes, and "p" waits until they are over, in milliseconds.
describe('an air purifier', () => {
  const RUN_IN_MODE_1 = 'rm 1 30;p 1800000;';
  const RUN_IN_MODE_5 = 'rm 5 30;p 1800000;';
  const scenario = { id: 201, label: '', colors: [], commands: 'rm 7 7;p 420000;' };

  /** Runs for 30 minutes, without a chosen mode or scenario. */
  const run = { power: true, duration: 30, runningModeActive: false, sceneId: 0, powerOffOption: false };
  const runInMode5 = { ...run, runningModeActive: true, runningMode: 5 };

  it.each<[string, { task?: AirPuvraTask; text: string }]>([
    ['runs in mode 1 by default', { task: run, text: RUN_IN_MODE_1 }],
    ['runs in the chosen mode', { task: runInMode5, text: RUN_IN_MODE_5 }],
    [
      'runs in the chosen mode, even if a scenario was chosen before',
      { task: { ...runInMode5, sceneId: scenario.id }, text: RUN_IN_MODE_5 },
    ],
    [
      'runs the chosen scenario, even if a mode was chosen before',
      { task: { ...run, sceneId: scenario.id, runningMode: 5 }, text: scenario.commands },
    ],
    [
      'runs, and is then switched off if the user has chosen that',
      { task: { ...runInMode5, powerOffOption: true }, text: RUN_IN_MODE_5 + SWITCH_PURIFIER_OFF },
    ],
    [
      'is switched off without a run if the run has no duration',
      { task: { ...runInMode5, duration: undefined, powerOffOption: true }, text: SWITCH_PURIFIER_OFF },
    ],
    [
      'is switched off at once by a task to switch it off, even if a mode was chosen before',
      { task: { ...runInMode5, power: false }, text: SWITCH_PURIFIER_OFF },
    ],
    ['is switched off by a task that isn’t for purifiers', { task: undefined, text: SWITCH_PURIFIER_OFF }],
  ])('%s', (_, { task, text }) => {
    expect(purifierText({ airPuvraTask: task }, [scenario])).toBe(text);
  });
});

import { describe, expect, it } from 'vitest';
import type { AirPuvraTask, VacuumCleanerTask } from '#/devices/schedules/scheduleTask';
import { olderLampText, purifierText, vacuumText } from './taskText';

// The task of a routine or timer is sent to its device as a text with several commands.

// "s 1;" switches a lamp on, and "gbr 127 500;p 500;" dims it to half and waits until that is done.
describe('a lamp', () => {
  it('is switched on and dimmed', () => {
    const lampTask = { power: true, brightness: 50, sceneId: 0 };
    expect(olderLampText({ lampTask }, [])).toBe('s 1;gbr 127 500;p 500;');
  });

  it('is switched off', () => {
    const lampTask = { power: false, brightness: 0, sceneId: 0 };
    expect(olderLampText({ lampTask }, [])).toBe('s 0;');
  });

  // The tests of `convertSchedule` show how lamps play a scene.
  it('is only switched on if its scene doesn’t exist', () => {
    const otherScene = { id: 105, label: '', colors: [], commands: 'p 8;' };
    const lampTask = { power: true, brightness: 50, sceneId: 199 };
    // "l 1;" repeats "s 1;", which changes nothing, because the lamp is already on.
    expect(olderLampText({ lampTask }, [otherScene])).toBe('s 1;l 1;');
  });

  it('does nothing without a task', () => {
    expect(olderLampText({}, [])).toBe('');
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

// "rm 5 30;" runs a purifier in mode 5 for 30 minutes, "p 1800000;" waits for these 30 minutes, and "rm 0 0;" switches the
// purifier off.
describe('an air purifier', () => {
  const RUN_IN_MODE_5 = 'rm 5 30;p 1800000;';
  const OFF = 'rm 0 0;';
  const scenario = { id: 201, label: '', colors: [], commands: 'rm 7 7;p 420000;' };

  /** Runs for 30 minutes, without a chosen mode or scenario. */
  const run = { power: true, duration: 30, runningModeActive: false, sceneId: 0, powerOffOption: false };
  const runInMode5 = { ...run, runningModeActive: true, runningMode: 5 };

  it.each<[string, { task?: AirPuvraTask; text: string }]>([
    ['runs in mode 1 by default', { task: run, text: 'rm 1 30;p 1800000;' }],
    [
      'runs in the chosen mode, even if a scenario was chosen before',
      { task: { ...runInMode5, sceneId: 201 }, text: RUN_IN_MODE_5 },
    ],
    [
      'runs the chosen scenario, even if a mode was chosen before',
      { task: { ...run, sceneId: 201, runningMode: 5 }, text: 'rm 7 7;p 420000;' },
    ],
    ['runs, then switches off', { task: { ...runInMode5, powerOffOption: true }, text: RUN_IN_MODE_5 + OFF }],
    [
      'is switched off without a run if the run has no duration',
      { task: { ...runInMode5, duration: undefined, powerOffOption: true }, text: OFF },
    ],
    ['is switched off even if a mode is chosen', { task: { ...runInMode5, power: false }, text: OFF }],
    ['is switched off by a task that isn’t for purifiers', { task: undefined, text: OFF }],
  ])('%s', (_, { task, text }) => {
    expect(purifierText({ airPuvraTask: task }, [scenario])).toBe(text);
  });
});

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
  const scenario = { id: 201, label: '', colors: [], commands: 'rm 7 7;p 420000;' };
  const run = { power: true, duration: 30, runningModeActive: false, sceneId: 0, powerOffOption: false };
  const textOf = (change: Partial<AirPuvraTask>) =>
    purifierText({ airPuvraTask: { ...run, ...change } }, [scenario]);
  const inMode5 = { runningModeActive: true, runningMode: 5 };

  it('runs in mode 1 by default', () => {
    expect(textOf({})).toBe('rm 1 30;p 1800000;');
  });

  it('runs in the chosen mode, even if a scenario was chosen before', () => {
    expect(textOf({ ...inMode5, sceneId: 201 })).toBe('rm 5 30;p 1800000;');
  });

  it('runs the chosen scenario, even if a mode was chosen before', () => {
    expect(textOf({ sceneId: 201, runningMode: 5 })).toBe('rm 7 7;p 420000;');
  });

  it('runs, then switches off', () => {
    expect(textOf({ ...inMode5, powerOffOption: true })).toBe('rm 5 30;p 1800000;rm 0 0;');
  });

  it('is switched off without a run if the run has no duration', () => {
    expect(textOf({ ...inMode5, duration: undefined, powerOffOption: true })).toBe('rm 0 0;');
  });

  it('is switched off even if a mode is chosen', () => {
    expect(textOf({ ...inMode5, power: false })).toBe('rm 0 0;');
  });

  it('is switched off by a task that isn’t for purifiers', () => {
    expect(purifierText({}, [])).toBe('rm 0 0;');
  });
});

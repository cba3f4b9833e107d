import { describe, expect, it } from 'vitest';
import type { AirPuvraTask, LampTask, VacuumCleanerTask } from '#/devices/schedules/scheduleTask';
import { fishFeederText, newerLampText, olderLampText, purifierText, vacuumText } from './taskText';

const lampScene = { id: 105, label: '', colors: [], commands: '5ch 1 2 3 4 5 6 7;p 8;' };
const purifierScenario = { id: 201, label: '', colors: [], commands: 'rm 7 7;p 420000;' };
const effects = [lampScene, purifierScenario];

describe('a lamp', () => {
  const older = (lampTask: LampTask) => olderLampText({ lampTask }, effects);
  const newer = (lampTask: LampTask) => newerLampText({ lampTask }, effects);

  it('is switched on, and fades to the brightness within half a second', () => {
    expect(older({ power: true, brightness: 50, sceneId: 0 })).toBe('s 1;gbr 127 500;p 500;');
  });

  it('is switched off', () => {
    expect(newer({ power: false, brightness: 0, sceneId: 0 })).toBe('s 0;');
  });

  it('with an older board repeats a scene at the scene’s own brightness', () => {
    const task = { power: true, brightness: 50, sceneId: lampScene.id };
    expect(older(task)).toBe(`s 1;${lampScene.commands}l 2;`);
  });

  it('with a newer board gets the brightness before the scene', () => {
    const task = { power: true, brightness: 50, sceneId: lampScene.id };
    expect(newer(task)).toBe(`s 1;gbr 127 500;p 500;${lampScene.commands}l 3;`);
  });

  it('is only switched on if the scene doesn’t exist', () => {
    expect(older({ power: true, brightness: 0, sceneId: 199 })).toBe('s 1;l 1;');
  });

  it('does nothing without a task', () => {
    expect(olderLampText({}, effects)).toBe('');
  });
});

it.each<[string, VacuumCleanerTask, commands: string]>([
  ['returns to its dock', { dock: true }, 'w 9;'],
  [
    'cleans with all its settings',
    { start: true, mode: 3, suctionPower: 2, beeping: true },
    's 1;w 3;sp 2;b 1;',
  ],
  ['stops', { start: false }, 's 0;'],
])('a vacuum %s', (_, vacuumCleanerTask, commands) => {
  expect(vacuumText({ vacuumCleanerTask }, effects)).toBe(commands);
});

describe('an air purifier', () => {
  const purify = (task: Partial<AirPuvraTask>) =>
    purifierText(
      { airPuvraTask: { power: true, sceneId: 0, runningModeActive: false, powerOffOption: false, ...task } },
      effects,
    );

  it('runs in its normal mode for some minutes', () => {
    expect(purify({ duration: 10 })).toBe('rm 1 10;p 600000;');
  });

  it('runs in the chosen mode, even if a scenario is stored as well, and then switches itself off', () => {
    const mode = { runningModeActive: true, runningMode: 5, duration: 30 };
    expect(purify({ ...mode, sceneId: purifierScenario.id, powerOffOption: true })).toBe(
      'rm 5 30;p 1800000;rm 0 0;',
    );
  });

  it('is only switched off if the chosen mode has no duration', () => {
    expect(purify({ runningModeActive: true, runningMode: 5, powerOffOption: true })).toBe('rm 0 0;');
  });

  it('runs a scenario, even if a mode is stored as well', () => {
    const scenario = { sceneId: purifierScenario.id, duration: 10, runningMode: 5 };
    expect(purify(scenario)).toBe(purifierScenario.commands);
  });

  it('is switched off by a task that says so, and by one that has no part for purifiers', () => {
    expect(purify({ power: false, duration: 10 })).toBe('rm 0 0;');
    expect(purifierText({}, effects)).toBe('rm 0 0;');
  });
});

it('a fish feeder gives an amount of food', () => {
  expect(fishFeederText({ fishFeederTask: { feedAmount: 2 } }, effects)).toBe('fq 2;');
});

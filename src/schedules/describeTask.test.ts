import { describe, expect, it } from 'vitest';
import { scenes } from '#/devices/effects/effectsSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { i18n } from '#/i18n/i18n';
import { describeTask } from './describeTask';
import { SMART_MODE } from './testing/vacuumProtocol';

const NO_SCENE = 0;
const REMOVED_SCENE = 9999;

/** Returns the text for a task that only has these fields. */
const textFor = (fields: Partial<ScheduleTask>) =>
  describeTask({ name: '', devices: [], rooms: [], groups: [], ...fields }, scenes, i18n.t);

describe('the text for a lamp', () => {
  it('has its brightness', () => {
    const lampTask = { power: true, brightness: 50, sceneId: NO_SCENE };
    expect(textFor({ lampTask })).toBe('Lamp: on, Brightness: 50%');
  });

  it('only says "off" if it is switched off', () => {
    const lampTask = { power: false, brightness: 0, sceneId: NO_SCENE };
    expect(textFor({ lampTask })).toBe('Lamp: off');
  });

  it('names neither a scene that was removed nor a brightness of 0', () => {
    const lampTask = { power: true, brightness: 0, sceneId: REMOVED_SCENE };
    expect(textFor({ lampTask })).toBe('Lamp: on');
  });
});

// The name of the robot vacuum is "Puvra".
describe('the text for a vacuum', () => {
  it('says that it returns to its dock', () => {
    expect(textFor({ vacuumCleanerTask: { dock: true } })).toBe('Dock: on');
  });

  it('says that it stops', () => {
    expect(textFor({ vacuumCleanerTask: { start: false } })).toBe('Puvra: Stop');
  });

  it('has its mode and suction power', () => {
    const vacuumCleanerTask = { start: true, mode: SMART_MODE, suctionPower: 4 };
    expect(textFor({ vacuumCleanerTask })).toBe('Puvra: Start, SMART mode, Suction Power: 4');
  });
});

// The name of the air purifier is "Air Puvra".
describe('the text for an air purifier', () => {
  const forTenMinutes = {
    power: true,
    sceneId: NO_SCENE,
    runningModeActive: false,
    duration: 10,
    powerOffOption: false,
  };

  it('has its mode and duration', () => {
    const GUST_MODE = 3;
    const airPuvraTask = { ...forTenMinutes, runningModeActive: true, runningMode: GUST_MODE };
    expect(textFor({ airPuvraTask })).toBe('Air Puvra: on, Running mode: Gust mode, 10 min.');
  });

  it('has the duration of its scene, and not that of the task', () => {
    const WAY_HOME = 203; // a scene that takes an hour
    const airPuvraTask = { ...forTenMinutes, sceneId: WAY_HOME };
    expect(textFor({ airPuvraTask })).toBe('Air Puvra: on, Way home, 60 min.');
  });

  it('has no duration if its scene was removed', () => {
    const airPuvraTask = { ...forTenMinutes, sceneId: REMOVED_SCENE };
    expect(textFor({ airPuvraTask })).toBe('Air Puvra: on');
  });

  it('has no duration if it is switched off', () => {
    const airPuvraTask = { ...forTenMinutes, power: false };
    expect(textFor({ airPuvraTask })).toBe('Air Puvra: off');
  });
});

it('the text for a device that can’t run tasks is empty', () => {
  expect(textFor({})).toBe('');
});

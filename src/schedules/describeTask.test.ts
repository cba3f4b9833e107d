import { describe, expect, it } from 'vitest';
import { scenes } from '#/devices/effects/effectsSlice';
import type { AirPuvraTask, ScheduleTask } from '#/devices/schedules/scheduleTask';
import { i18n } from '#/i18n/i18n';
import { describeTask } from './describeTask';

const NO_SCENE = 0;
const REMOVED_SCENE = 9999;

describe('the text for a lamp', () => {
  it.each([
    ['Lamp: on, Brightness: 50%', { power: true, brightness: 50, sceneId: NO_SCENE }],
    ['Lamp: off', { power: false, brightness: 0, sceneId: NO_SCENE }],
  ])('says what the lamp does: %s', (text, lampTask) => {
    expect(describePart({ lampTask })).toBe(text);
  });

  it('names neither a scene that was removed nor a brightness of 0', () => {
    const lampTask = { power: true, brightness: 0, sceneId: REMOVED_SCENE };
    expect(describePart({ lampTask })).toBe('Lamp: on');
  });
});

/** The robot vacuum's name is "Puvra". */
describe('the text for a vacuum', () => {
  it('says that it returns to its dock', () => {
    expect(describePart({ vacuumCleanerTask: { dock: true } })).toBe('Dock: on');
  });

  it('says that it stops', () => {
    expect(describePart({ vacuumCleanerTask: { start: false } })).toBe('Puvra: Stop');
  });

  it('says how it cleans', () => {
    const smartMode = 3;
    const vacuumCleanerTask = { start: true, mode: smartMode, suctionPower: 4 };
    expect(describePart({ vacuumCleanerTask })).toBe('Puvra: Start, SMART mode, Suction Power: 4');
  });
});

/** The air purifier's name is "Air Puvra". */
describe('the text for an air purifier', () => {
  const forTenMinutes: AirPuvraTask = {
    power: true,
    sceneId: NO_SCENE,
    runningModeActive: false,
    duration: 10,
    powerOffOption: false,
  };

  it('has its mode and duration', () => {
    const gustMode = 3;
    const airPuvraTask = { ...forTenMinutes, runningModeActive: true, runningMode: gustMode };
    expect(describePart({ airPuvraTask })).toBe('Air Puvra: on, Running mode: Gust mode, 10 min.');
  });

  it('has the duration of its scene, and not that of the task', () => {
    const wayHome = 203; // takes an hour
    const airPuvraTask = { ...forTenMinutes, sceneId: wayHome };
    expect(describePart({ airPuvraTask })).toBe('Air Puvra: on, Way home, 60 min.');
  });

  it('has no duration if its scene was removed', () => {
    const airPuvraTask = { ...forTenMinutes, sceneId: REMOVED_SCENE };
    expect(describePart({ airPuvraTask })).toBe('Air Puvra: on');
  });

  it('has no duration if it is switched off', () => {
    const airPuvraTask = { ...forTenMinutes, power: false };
    expect(describePart({ airPuvraTask })).toBe('Air Puvra: off');
  });
});

it('the text for a device that can’t run tasks is empty', () => {
  expect(describePart({})).toBe('');
});

/** Describes a task by what it says for one type of device. */
function describePart(part: Partial<ScheduleTask>) {
  return describeTask({ name: '', devices: [], rooms: [], groups: [], ...part }, scenes, i18n.t);
}

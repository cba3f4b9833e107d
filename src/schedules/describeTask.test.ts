import { expect, it } from 'vitest';
import { scenes } from '#/devices/effects/effectsSlice';
import type { AirPuvraTask, ScheduleTask } from '#/devices/schedules/scheduleTask';
import { i18n } from '#/i18n/i18n';
import { describeTask } from './describeTask';

const NO_SCENE = 0;
const REMOVED_SCENE = 9999;

it.each([
  [
    'has its brightness',
    { lampTask: { power: true, brightness: 50, sceneId: NO_SCENE }, text: 'Lamp: on, Brightness: 50%' },
  ],
  [
    'only says "off" if it is switched off',
    { lampTask: { power: false, brightness: 0, sceneId: NO_SCENE }, text: 'Lamp: off' },
  ],
  [
    'names neither a scene that was removed nor a brightness of 0',
    { lampTask: { power: true, brightness: 0, sceneId: REMOVED_SCENE }, text: 'Lamp: on' },
  ],
])('the text for a lamp %s', (_, { lampTask, text }) => {
  expect(describePart({ lampTask })).toBe(text);
});

const SMART_MODE = 3;
/** The robot vacuum's name is "Puvra". */
it.each<[string, { vacuumCleanerTask: ScheduleTask['vacuumCleanerTask']; text: string }]>([
  ['returns to its dock', { vacuumCleanerTask: { dock: true }, text: 'Dock: on' }],
  ['stops', { vacuumCleanerTask: { start: false }, text: 'Puvra: Stop' }],
  [
    'cleans in a mode',
    {
      vacuumCleanerTask: { start: true, mode: SMART_MODE, suctionPower: 4 },
      text: 'Puvra: Start, SMART mode, Suction Power: 4',
    },
  ],
])('the text for a vacuum says that it %s', (_, { vacuumCleanerTask, text }) => {
  expect(describePart({ vacuumCleanerTask })).toBe(text);
});

const GUST_MODE = 3;
const WAY_HOME = 203; // a scene that takes an hour
/** The air purifier's name is "Air Puvra". */
it.each<[string, { change: Partial<AirPuvraTask>; text: string }]>([
  [
    'has its mode and duration',
    {
      change: { runningModeActive: true, runningMode: GUST_MODE },
      text: 'Air Puvra: on, Running mode: Gust mode, 10 min.',
    },
  ],
  [
    'has the duration of its scene, and not that of the task',
    { change: { sceneId: WAY_HOME }, text: 'Air Puvra: on, Way home, 60 min.' },
  ],
  ['has no duration if its scene was removed', { change: { sceneId: REMOVED_SCENE }, text: 'Air Puvra: on' }],
  ['has no duration if it is switched off', { change: { power: false }, text: 'Air Puvra: off' }],
])('the text for an air purifier %s', (_, { change, text }) => {
  const forTenMinutes = {
    power: true,
    sceneId: NO_SCENE,
    runningModeActive: false,
    duration: 10,
    powerOffOption: false,
  };
  expect(describePart({ airPuvraTask: { ...forTenMinutes, ...change } })).toBe(text);
});

it('the text for a device that can’t run tasks is empty', () => {
  expect(describePart({})).toBe('');
});

/** Describes a task by what it says for one type of device. */
function describePart(part: Partial<ScheduleTask>) {
  return describeTask({ name: '', devices: [], rooms: [], groups: [], ...part }, scenes, i18n.t);
}

import { expect, it } from 'vitest';
import { purifierTask } from '#/control/testing/schedules';
import { scenes } from '#/devices/effects/effectsSlice';
import type { ScheduleTask, VacuumCleanerTask } from '#/devices/schedules/scheduleTask';
import { i18n } from '#/i18n/i18n';
import { describeTask } from './describeTask';
import { MAX_SUCTION, SMART_MODE } from './testing/vacuumModes';

const NO_SCENE = 0;
const REMOVED_SCENE = 9999;
const DAYLIGHT_SCENE = 101;
const WAY_HOME_SCENE = 203;
const GUST_MODE = 3; // of an air purifier

const textOf = (fields: Partial<ScheduleTask>) =>
  describeTask({ name: '', devices: [], rooms: [], groups: [], ...fields }, scenes, i18n.t);

it.each([
  ['Lamp: on, Brightness: 50%, Daylight', { power: true, brightness: 50, sceneId: DAYLIGHT_SCENE }],
  ['Lamp: on', { power: true, brightness: 0, sceneId: REMOVED_SCENE }],
  ['Lamp: off', { power: false, brightness: 0, sceneId: NO_SCENE }],
])('the text of a task for a lamp can be "%s"', (text, lampTask) => {
  expect(textOf({ lampTask })).toBe(text);
});

// The name "Puvra" stands for the robot vacuum.
it.each<[string, VacuumCleanerTask]>([
  [
    'Puvra: Start, SMART mode, Suction Power: 4',
    { start: true, mode: SMART_MODE, suctionPower: MAX_SUCTION },
  ],
  ['Puvra: Stop', { start: false }],
  ['Dock: on', { dock: true }],
])('the text of a task for a vacuum can be "%s"', (text, vacuumCleanerTask) => {
  expect(textOf({ vacuumCleanerTask })).toBe(text);
});

// The name "Air Puvra" stands for the air purifier. A scene has its own duration.
it.each([
  ['Air Puvra: on, Running mode: Gust mode, 10 min.', { runningModeActive: true, runningMode: GUST_MODE }],
  ['Air Puvra: on, Way home, 60 min.', { sceneId: WAY_HOME_SCENE }],
  ['Air Puvra: on', { sceneId: REMOVED_SCENE }],
  ['Air Puvra: off', { power: false }],
])('the text of a task for an air purifier can be "%s"', (text, change) => {
  const task = purifierTask(['purifier'], { duration: 10, ...change });
  expect(textOf(task)).toBe(text);
});

it('the text of a task for a device that can’t run tasks is empty', () => {
  expect(textOf({})).toBe('');
});

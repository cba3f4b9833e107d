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
  [
    'its brightness and scene',
    { power: true, brightness: 50, sceneId: DAYLIGHT_SCENE, text: 'Lamp: on, Brightness: 50%, Daylight' },
  ],
  ['no removed scene', { power: true, brightness: 0, sceneId: REMOVED_SCENE, text: 'Lamp: on' }],
  [
    '"off" if it switches the lamp off',
    { power: false, brightness: 0, sceneId: NO_SCENE, text: 'Lamp: off' },
  ],
])('the text of a task for a lamp contains %s', (_, { text, ...lampTask }) => {
  expect(textOf({ lampTask })).toBe(text);
});

// The name "Puvra" stands for the robot vacuum.
it.each<[string, VacuumCleanerTask & { text: string }]>([
  [
    'its mode and suction power',
    {
      start: true,
      mode: SMART_MODE,
      suctionPower: MAX_SUCTION,
      text: 'Puvra: Start, SMART mode, Suction Power: 4',
    },
  ],
  ['"Stop" if it stops the vacuum', { start: false, text: 'Puvra: Stop' }],
  ['only the dock if it sends the vacuum there', { dock: true, text: 'Dock: on' }],
])('the text of a task for a vacuum contains %s', (_, { text, ...vacuumCleanerTask }) => {
  expect(textOf({ vacuumCleanerTask })).toBe(text);
});

// The name "Air Puvra" stands for the air purifier. These tasks have a duration of 10 minutes.
it.each([
  [
    'its mode and duration',
    {
      runningModeActive: true,
      runningMode: GUST_MODE,
      text: 'Air Puvra: on, Running mode: Gust mode, 10 min.',
    },
  ],
  ['the duration of its scene', { sceneId: WAY_HOME_SCENE, text: 'Air Puvra: on, Way home, 60 min.' }],
  ['no duration if its scene was removed', { sceneId: REMOVED_SCENE, text: 'Air Puvra: on' }],
  ['"off" if it switches the purifier off', { power: false, text: 'Air Puvra: off' }],
])('the text of a task for an air purifier contains %s', (_, { text, ...change }) => {
  const task = purifierTask(['purifier'], { duration: 10, ...change });
  expect(textOf(task)).toBe(text);
});

it('the text of a task for a device that can’t run tasks is empty', () => {
  expect(textOf({})).toBe('');
});

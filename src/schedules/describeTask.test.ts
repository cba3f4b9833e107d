import { expect, it } from 'vitest';
import { scenes } from '#/devices/effects/effectsSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { i18n } from '#/i18n/i18n';
import { describeTask } from './describeTask';

const NO_SCENE = 0;
const REMOVED_SCENE = 9999;
const WAY_HOME = 203; // a scene that takes an hour
const SMART_MODE = 3; // of the vacuum, which is called "Puvra"
const GUST_MODE = 3; // of the air purifier, which is called "Air Puvra"

const purifierForTenMinutes = {
  power: true,
  sceneId: NO_SCENE,
  runningModeActive: false,
  duration: 10,
  powerOffOption: false,
};

it.each<[string, { task: Partial<ScheduleTask>; text: string }]>([
  [
    'a lamp has its brightness',
    {
      task: { lampTask: { power: true, brightness: 50, sceneId: NO_SCENE } },
      text: 'Lamp: on, Brightness: 50%',
    },
  ],
  [
    'a lamp only says "off" if it is switched off',
    { task: { lampTask: { power: false, brightness: 0, sceneId: NO_SCENE } }, text: 'Lamp: off' },
  ],
  [
    'a lamp names neither a scene that was removed nor a brightness of 0',
    { task: { lampTask: { power: true, brightness: 0, sceneId: REMOVED_SCENE } }, text: 'Lamp: on' },
  ],
  [
    'a vacuum says that it returns to its dock',
    { task: { vacuumCleanerTask: { dock: true } }, text: 'Dock: on' },
  ],
  ['a vacuum says that it stops', { task: { vacuumCleanerTask: { start: false } }, text: 'Puvra: Stop' }],
  [
    'a vacuum has its mode and suction power',
    {
      task: { vacuumCleanerTask: { start: true, mode: SMART_MODE, suctionPower: 4 } },
      text: 'Puvra: Start, SMART mode, Suction Power: 4',
    },
  ],
  [
    'an air purifier has its mode and duration',
    {
      task: {
        airPuvraTask: { ...purifierForTenMinutes, runningModeActive: true, runningMode: GUST_MODE },
      },
      text: 'Air Puvra: on, Running mode: Gust mode, 10 min.',
    },
  ],
  [
    'an air purifier has the duration of its scene, and not that of the task',
    {
      task: { airPuvraTask: { ...purifierForTenMinutes, sceneId: WAY_HOME } },
      text: 'Air Puvra: on, Way home, 60 min.',
    },
  ],
  [
    'an air purifier has no duration if its scene was removed',
    {
      task: { airPuvraTask: { ...purifierForTenMinutes, sceneId: REMOVED_SCENE } },
      text: 'Air Puvra: on',
    },
  ],
  [
    'an air purifier has no duration if it is switched off',
    { task: { airPuvraTask: { ...purifierForTenMinutes, power: false } }, text: 'Air Puvra: off' },
  ],
  ['a device that can’t run tasks is empty', { task: {}, text: '' }],
])('the text for %s', (_, { task, text }) => {
  const wholeTask = { name: '', devices: [], rooms: [], groups: [], ...task };
  expect(describeTask(wholeTask, scenes, i18n.t)).toBe(text);
});

import { expect, it } from 'vitest';
import { scenes } from '#/devices/effects/effectsSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { i18n } from '#/i18n/i18n';
import { describeTask } from './describeTask';
import { GUST_MODE, MAX_SUCTION, SMART_MODE } from './testing/applianceModes';

const NO_SCENE = 0;
const REMOVED_SCENE = 9999;
const DAYLIGHT_SCENE = 101;
const WAY_HOME_SCENE = 203; // takes an hour

/** A task that runs an air purifier for ten minutes. */
const airPuvraTask = {
  power: true,
  sceneId: NO_SCENE,
  runningModeActive: false,
  duration: 10,
  powerOffOption: false,
};

// The names "Puvra" and "Air Puvra" stand for the robot vacuum and the air purifier.
it.each<[string, { fields: Partial<ScheduleTask>; text: string }]>([
  [
    'for a lamp has its brightness and scene',
    {
      fields: { lampTask: { power: true, brightness: 50, sceneId: DAYLIGHT_SCENE } },
      text: 'Lamp: on, Brightness: 50%, Daylight',
    },
  ],
  [
    'for a lamp only says "off" if it is switched off',
    { fields: { lampTask: { power: false, brightness: 0, sceneId: NO_SCENE } }, text: 'Lamp: off' },
  ],
  [
    'for a lamp has neither a removed scene nor a brightness of 0',
    { fields: { lampTask: { power: true, brightness: 0, sceneId: REMOVED_SCENE } }, text: 'Lamp: on' },
  ],
  [
    'for a vacuum says that it returns to its dock',
    { fields: { vacuumCleanerTask: { dock: true } }, text: 'Dock: on' },
  ],
  [
    'for a vacuum says that it stops',
    { fields: { vacuumCleanerTask: { start: false } }, text: 'Puvra: Stop' },
  ],
  [
    'for a vacuum has its mode and suction power',
    {
      fields: { vacuumCleanerTask: { start: true, mode: SMART_MODE, suctionPower: MAX_SUCTION } },
      text: 'Puvra: Start, SMART mode, Suction Power: 4',
    },
  ],
  [
    'for an air purifier has its mode and duration',
    {
      fields: { airPuvraTask: { ...airPuvraTask, runningModeActive: true, runningMode: GUST_MODE } },
      text: 'Air Puvra: on, Running mode: Gust mode, 10 min.',
    },
  ],
  [
    'for an air purifier has the duration of its scene, and not that of the task',
    {
      fields: { airPuvraTask: { ...airPuvraTask, sceneId: WAY_HOME_SCENE } },
      text: 'Air Puvra: on, Way home, 60 min.',
    },
  ],
  [
    'for an air purifier has no duration if its scene was removed',
    { fields: { airPuvraTask: { ...airPuvraTask, sceneId: REMOVED_SCENE } }, text: 'Air Puvra: on' },
  ],
  [
    'for an air purifier has no duration if it is switched off',
    { fields: { airPuvraTask: { ...airPuvraTask, power: false } }, text: 'Air Puvra: off' },
  ],
  ['for a device that can’t run tasks is empty', { fields: {}, text: '' }],
])('the text of a task %s', (_, { fields, text }) => {
  const task = { name: '', devices: [], rooms: [], groups: [], ...fields };
  expect(describeTask(task, scenes, i18n.t)).toBe(text);
});

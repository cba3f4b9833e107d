import { expect, it } from 'vitest';
import { scenes } from '#/devices/effects/effectsSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { i18n } from '#/i18n/i18n';
import { describeTask } from './describeTask';

const NO_SCENE = 0;
const REMOVED_SCENE = 9999;
const WAY_HOME = 203;

/** Numbers of the devices' protocols. */
const SMART_MODE = 3;
const MAX_SUCTION = 4;
const GUST_MODE = 3;

const purifier = { power: true, sceneId: NO_SCENE, runningModeActive: false, powerOffOption: false };

it.each<{ text: string; action: Partial<ScheduleTask> }>([
  {
    text: 'Lamp: on, Brightness: 50%',
    action: { lampTask: { power: true, brightness: 50, sceneId: NO_SCENE } },
  },
  { text: 'Lamp: off', action: { lampTask: { power: false, brightness: 0, sceneId: NO_SCENE } } },
  { text: 'Lamp: on', action: { lampTask: { power: true, brightness: 0, sceneId: REMOVED_SCENE } } },
  { text: 'Dock: on', action: { vacuumCleanerTask: { dock: true } } },
  { text: 'Puvra: Stop', action: { vacuumCleanerTask: { start: false } } },
  {
    text: 'Puvra: Start, SMART mode, Suction Power: 4',
    action: {
      vacuumCleanerTask: { start: true, mode: SMART_MODE, suctionPower: MAX_SUCTION },
    },
  },
  { text: 'Air Puvra: off', action: { airPuvraTask: { ...purifier, power: false, duration: 10 } } },
  {
    text: 'Air Puvra: on, Running mode: Gust mode, 10 min.',
    action: {
      airPuvraTask: {
        ...purifier,
        runningModeActive: true,
        runningMode: GUST_MODE,
        duration: 10,
      },
    },
  },
  {
    text: 'Air Puvra: on, Way home, 60 min.',
    action: { airPuvraTask: { ...purifier, sceneId: WAY_HOME, duration: 10 } },
  },
  {
    text: 'Air Puvra: on',
    action: { airPuvraTask: { ...purifier, sceneId: REMOVED_SCENE, duration: 10 } },
  },
  { text: '', action: {} },
])('describes a task as $text', ({ text, action }) => {
  const task = { name: '', devices: [], rooms: [], groups: [], ...action };

  expect(describeTask(task, scenes, i18n.t)).toBe(text);
});

import { expect, test } from 'vitest';
import { scenes } from '#/devices/effects/effectsSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { i18n } from '#/i18n/i18n';
import { describeTask } from './describeTask';

const purifier = { power: true, sceneId: 0, runningModeActive: false, powerOffOption: false };

test.each<[Partial<ScheduleTask>, string]>([
  [{ lampTask: { power: true, brightness: 50, sceneId: 0 } }, 'Lamp: on, Brightness: 50%'],
  [{ lampTask: { power: false, brightness: 0, sceneId: 0 } }, 'Lamp: off'],
  [{ lampTask: { power: true, brightness: 0, sceneId: 9999 } }, 'Lamp: on'],
  [{ vacuumCleanerTask: { dock: true } }, 'Dock: on'],
  [{ vacuumCleanerTask: { start: false } }, 'Puvra: Stop'],
  [
    { vacuumCleanerTask: { start: true, mode: 3, suctionPower: 4 } },
    'Puvra: Start, SMART mode, Suction Power: 4',
  ],
  [{ airPuvraTask: { ...purifier, power: false, duration: 10 } }, 'Air Puvra: off'],
  [
    { airPuvraTask: { ...purifier, runningModeActive: true, runningMode: 3, duration: 10 } },
    'Air Puvra: on, Running mode: Gust mode, 10 min.',
  ],
  [{ airPuvraTask: { ...purifier, sceneId: 203, duration: 10 } }, 'Air Puvra: on, Way home, 60 min.'],
  [{ airPuvraTask: { ...purifier, sceneId: 9999, duration: 10 } }, 'Air Puvra: on'],
  [{}, ''],
])('%j is described as "%s"', (parts, text) => {
  const task = { name: '', devices: [], rooms: [], groups: [], ...parts };
  expect(describeTask(task, scenes, i18n.t)).toBe(text);
});

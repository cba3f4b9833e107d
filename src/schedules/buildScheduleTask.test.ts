import { expect, it } from 'vitest';
import { ProductIds } from '#/core/productIds';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { createRoom, createWhiteLamp } from '#/devices/testing/deviceRecords';
import { buildScheduleTask, type TaskEditorStates } from './buildScheduleTask';

const { E27: LAMP, ZR2: VACUUM, AIR_PUVRA: PURIFIER } = ProductIds;

// The editor of a task has fields for lamps, vacuums and air purifiers. The task contains only those for its device.

const lamp = { power: true, brightness: 40, sceneId: 105 }; // the scene "TV Time"
const vacuum = {
  vacuumCleanerStart: true,
  vacuumCleanerDockStatus: false,
  vacuumCleanerMode: 3, // smart
  vacuumCleanerSuctionPower: 2,
};
const airPuvra = {
  power: true,
  sceneId: 201, // the scene "Smoking"
  runningMode: 5, // automatic
  runningModeActive: false,
  duration: 10, // minutes
  powerOffOption: true,
};
const allFields = { lamp, vacuum, airPuvra };

interface Row {
  productId: string;
  /** The fields that don't have the values above. */
  changed?: Partial<TaskEditorStates>;
  /** What the task contains, apart from its name and its device. */
  task: Partial<ScheduleTask>;
}

it.each<[string, Row]>([
  [
    'for lamps only contains the fields for lamps',
    { productId: LAMP, task: { lampTask: { power: true, brightness: 40, sceneId: 105 } } },
  ],
  [
    'that switches lamps off has neither a brightness nor a scene',
    {
      productId: LAMP,
      changed: { lamp: { ...lamp, power: false } },
      task: { lampTask: { power: false, brightness: 0, sceneId: 0 } },
    },
  ],
  [
    'that starts a vacuum only contains "start", the mode and the suction power',
    {
      productId: VACUUM,
      task: { vacuumCleanerTask: { start: true, mode: 3, suctionPower: 2 } },
    },
  ],
  [
    'that stops a vacuum has neither a mode nor a suction power',
    {
      productId: VACUUM,
      changed: { vacuum: { ...vacuum, vacuumCleanerStart: false } },
      task: { vacuumCleanerTask: { start: false } },
    },
  ],
  [
    'that sends a vacuum to its dock has no other field',
    {
      productId: VACUUM,
      changed: { vacuum: { ...vacuum, vacuumCleanerDockStatus: true } },
      task: { vacuumCleanerTask: { dock: true } },
    },
  ],
  [
    'for air purifiers only contains the fields for purifiers',
    { productId: PURIFIER, task: { airPuvraTask: airPuvra } },
  ],
  [
    'for air purifiers has neither a mode nor a duration if none is chosen',
    {
      productId: PURIFIER,
      changed: { airPuvra: { ...airPuvra, runningMode: undefined, duration: 0 } },
      task: { airPuvraTask: { power: true, sceneId: 201, runningModeActive: false, powerOffOption: true } },
    },
  ],
  [
    'that switches air purifiers off has no other choices',
    {
      productId: PURIFIER,
      changed: { airPuvra: { ...airPuvra, power: false } },
      task: { airPuvraTask: { power: false, sceneId: 0, runningModeActive: false, powerOffOption: false } },
    },
  ],
  [
    'for a device that can’t run tasks has none of the fields',
    { productId: ProductIds.PET_WATER_FOUNTAIN, task: {} },
  ],
])('a task %s', (_, { productId, changed, task }) => {
  const device = { localDeviceId: 'device', name: 'Device', productId };
  const entities = { selectedDevices: [device], selectedRooms: [], selectedDeviceGroups: [] };

  expect(buildScheduleTask({ ...allFields, ...changed, entities })).toStrictEqual({
    name: 'Device',
    devices: ['device'],
    rooms: [],
    groups: [],
    ...task,
  });
});

it('the name of a task names a selected room instead of its lamps', () => {
  const ceilingLamp = createWhiteLamp('ceiling', { name: 'Ceiling lamp' });
  const hallLamp = createWhiteLamp('hall', { name: 'Hall lamp' });
  const kitchen = { ...createRoom('kitchen', [ceilingLamp]), name: 'Kitchen' };

  const entities = {
    selectedDevices: [ceilingLamp, hallLamp],
    selectedRooms: [kitchen],
    selectedDeviceGroups: [],
  };
  const task = buildScheduleTask({ ...allFields, entities });

  expect(task).toMatchObject({
    name: 'Kitchen, Hall lamp',
    devices: ['ceiling', 'hall'],
    rooms: ['kitchen'],
    groups: [],
  });
});

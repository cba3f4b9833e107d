import { expect, it } from 'vitest';
import { ProductIds } from '#/core/productIds';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { createRoom, createWhiteLamp } from '#/devices/testing/deviceRecords';
import { buildScheduleTask, type TaskEditorStates } from './buildScheduleTask';
import { AUTOMATIC_MODE, SMART_MODE, STRONG_SUCTION } from './testing/applianceModes';

const { E27: LAMP, ZR2: VACUUM, AIR_PUVRA: PURIFIER, PET_WATER_FOUNTAIN } = ProductIds;

const TV_TIME_SCENE = 105;
const SMOKING_SCENE = 201;

// The editor of a task has fields for lamps, vacuums and air purifiers.
const lamp = { power: true, brightness: 40, sceneId: TV_TIME_SCENE };
const vacuum = {
  vacuumCleanerStart: true,
  vacuumCleanerDockStatus: false,
  vacuumCleanerMode: SMART_MODE,
  vacuumCleanerSuctionPower: STRONG_SUCTION,
};
const airPuvra = {
  power: true,
  sceneId: SMOKING_SCENE,
  runningMode: AUTOMATIC_MODE,
  runningModeActive: false,
  duration: 10,
  powerOffOption: true,
};

// `fields` are what differs from the fields above, and `built` is what the task contains next to its devices.
it.each<[string, { productId: string; fields?: Partial<TaskEditorStates>; built: Partial<ScheduleTask> }]>([
  ['for a lamp only has the fields for lamps', { productId: LAMP, built: { lampTask: lamp } }],
  [
    'that switches a lamp off has neither a brightness nor a scene',
    {
      productId: LAMP,
      fields: { lamp: { ...lamp, power: false } },
      built: { lampTask: { power: false, brightness: 0, sceneId: 0 } },
    },
  ],
  [
    'that starts a vacuum has its mode and suction power',
    {
      productId: VACUUM,
      built: { vacuumCleanerTask: { start: true, mode: SMART_MODE, suctionPower: STRONG_SUCTION } },
    },
  ],
  [
    'that stops a vacuum has neither a mode nor a suction power',
    {
      productId: VACUUM,
      fields: { vacuum: { ...vacuum, vacuumCleanerStart: false } },
      built: { vacuumCleanerTask: { start: false } },
    },
  ],
  [
    'that sends a vacuum to its dock has no other field',
    {
      productId: VACUUM,
      fields: { vacuum: { ...vacuum, vacuumCleanerDockStatus: true } },
      built: { vacuumCleanerTask: { dock: true } },
    },
  ],
  [
    'for an air purifier only has the fields for purifiers',
    { productId: PURIFIER, built: { airPuvraTask: airPuvra } },
  ],
  [
    'for an air purifier has neither a mode nor a duration if none is chosen',
    {
      productId: PURIFIER,
      fields: { airPuvra: { ...airPuvra, runningMode: undefined, duration: 0 } },
      built: {
        airPuvraTask: {
          power: true,
          sceneId: SMOKING_SCENE,
          runningModeActive: false,
          powerOffOption: true,
        },
      },
    },
  ],
  [
    'that switches an air purifier off has no other choices',
    {
      productId: PURIFIER,
      fields: { airPuvra: { ...airPuvra, power: false } },
      built: { airPuvraTask: { power: false, sceneId: 0, runningModeActive: false, powerOffOption: false } },
    },
  ],
  ['for a device that can’t run tasks has none of the fields', { productId: PET_WATER_FOUNTAIN, built: {} }],
])('a task %s', (_, { productId, fields, built }) => {
  const device = { localDeviceId: 'device', name: 'Device', productId };
  const entities = { selectedDevices: [device], selectedRooms: [], selectedDeviceGroups: [] };

  const task = buildScheduleTask({ lamp, vacuum, airPuvra, ...fields, entities });

  expect(task).toStrictEqual({ name: 'Device', devices: ['device'], rooms: [], groups: [], ...built });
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
  const task = buildScheduleTask({ lamp, vacuum, airPuvra, entities });

  expect(task).toMatchObject({
    name: 'Kitchen, Hall lamp',
    devices: ['ceiling', 'hall'],
    rooms: ['kitchen'],
    groups: [],
  });
});

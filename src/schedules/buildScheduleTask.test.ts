import { expect, it } from 'vitest';
import { ProductIds } from '#/core/productIds';
import { createRoom, createWhiteLamp } from '#/devices/testing/deviceRecords';
import { buildScheduleTask, type TaskEditorStates } from './buildScheduleTask';
import { SMART_MODE, STRONG_SUCTION } from './testing/vacuumProtocol';

const { E27: LAMP, ZR2: VACUUM, AIR_PUVRA: PURIFIER, PET_WATER_FOUNTAIN } = ProductIds;

const TV_TIME_SCENE = 105;
const SMOKING_SCENE = 201;
const AUTOMATIC_MODE = 5;

/** The editor of a task has fields for lamps, vacuums and air purifiers. */
const fields = {
  lamp: { power: true, brightness: 40, sceneId: TV_TIME_SCENE },
  vacuum: {
    vacuumCleanerStart: true,
    vacuumCleanerDockStatus: false,
    vacuumCleanerMode: SMART_MODE,
    vacuumCleanerSuctionPower: STRONG_SUCTION,
  },
  airPuvra: {
    power: true,
    sceneId: SMOKING_SCENE,
    runningMode: AUTOMATIC_MODE,
    runningModeActive: false,
    duration: 10,
    powerOffOption: true,
  },
};

it.each<[string, { productId: string; changed?: Partial<TaskEditorStates>; expected: object }]>([
  [
    'for a lamp only has the fields for lamps',
    { productId: LAMP, expected: { lampTask: { power: true, brightness: 40, sceneId: TV_TIME_SCENE } } },
  ],
  [
    'that switches a lamp off has neither a brightness nor a scene',
    {
      productId: LAMP,
      changed: { lamp: { ...fields.lamp, power: false } },
      expected: { lampTask: { power: false, brightness: 0, sceneId: 0 } },
    },
  ],
  [
    'that starts a vacuum has its mode and suction power',
    {
      productId: VACUUM,
      expected: { vacuumCleanerTask: { start: true, mode: SMART_MODE, suctionPower: STRONG_SUCTION } },
    },
  ],
  [
    'that stops a vacuum has neither a mode nor a suction power',
    {
      productId: VACUUM,
      changed: { vacuum: { ...fields.vacuum, vacuumCleanerStart: false } },
      expected: { vacuumCleanerTask: { start: false } },
    },
  ],
  [
    'that sends a vacuum to its dock has no other field',
    {
      productId: VACUUM,
      changed: { vacuum: { ...fields.vacuum, vacuumCleanerDockStatus: true } },
      expected: { vacuumCleanerTask: { dock: true } },
    },
  ],
  [
    'for an air purifier only has the fields for purifiers',
    {
      productId: PURIFIER,
      expected: {
        airPuvraTask: {
          power: true,
          sceneId: SMOKING_SCENE,
          runningMode: AUTOMATIC_MODE,
          runningModeActive: false,
          duration: 10,
          powerOffOption: true,
        },
      },
    },
  ],
  [
    'for an air purifier has neither a mode nor a duration if none is chosen',
    {
      productId: PURIFIER,
      changed: { airPuvra: { ...fields.airPuvra, runningMode: undefined, duration: 0 } },
      expected: {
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
      changed: { airPuvra: { ...fields.airPuvra, power: false } },
      expected: {
        airPuvraTask: { power: false, sceneId: 0, runningModeActive: false, powerOffOption: false },
      },
    },
  ],
  [
    'for a device that can’t run tasks has none of the fields',
    { productId: PET_WATER_FOUNTAIN, expected: {} },
  ],
])('a task %s', (_, { productId, changed, expected }) => {
  const device = { localDeviceId: 'device', name: 'Device', productId };
  const entities = { selectedDevices: [device], selectedRooms: [], selectedDeviceGroups: [] };

  const task = buildScheduleTask({ ...fields, ...changed, entities });

  expect(task).toStrictEqual({ name: 'Device', devices: ['device'], rooms: [], groups: [], ...expected });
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
  const task = buildScheduleTask({ ...fields, entities });

  expect(task).toMatchObject({
    name: 'Kitchen, Hall lamp',
    devices: ['ceiling', 'hall'],
    rooms: ['kitchen'],
    groups: [],
  });
});

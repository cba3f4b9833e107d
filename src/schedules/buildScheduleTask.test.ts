import { expect, it } from 'vitest';
import { ProductIds } from '#/core/productIds';
import { createRoom, createWhiteLamp } from '#/devices/testing/deviceRecords';
import { buildScheduleTask, type TaskEditorStates } from './buildScheduleTask';
import { SMART_MODE, STRONG_SUCTION } from './testing/vacuumProtocol';

const { E27: LAMP, ZR2: VACUUM, AIR_PUVRA: PURIFIER } = ProductIds;

// The editor of a task has fields for lamps, vacuums and air purifiers. The task contains only those for its device.

const lamp = { power: true, brightness: 40, sceneId: 105 }; // the scene "TV Time"
const vacuum = {
  vacuumCleanerStart: true,
  vacuumCleanerDockStatus: false,
  vacuumCleanerMode: SMART_MODE,
  vacuumCleanerSuctionPower: STRONG_SUCTION,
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

/** Builds the task for a device of this product. Its fields have the values above, except for those that are given. */
function buildTask(productId: string, fields: Partial<TaskEditorStates> = {}) {
  const device = { localDeviceId: 'device', name: 'Device', productId };
  const entities = { selectedDevices: [device], selectedRooms: [], selectedDeviceGroups: [] };
  return buildScheduleTask({ ...allFields, ...fields, entities });
}

/** What each of these tasks contains, apart from the fields for its device. */
const deviceOfTask = { name: 'Device', devices: ['device'], rooms: [], groups: [] };

it.each([
  ['only contains the fields for lamps', { fields: lamp, lampTask: lamp }],
  [
    'has neither a brightness nor a scene if it switches them off',
    { fields: { ...lamp, power: false }, lampTask: { power: false, brightness: 0, sceneId: 0 } },
  ],
])('a task for lamps %s', (_, { fields, lampTask }) => {
  expect(buildTask(LAMP, { lamp: fields })).toStrictEqual({ ...deviceOfTask, lampTask });
});

it.each([
  [
    'only contains "start", the mode and the suction power if it starts the vacuum',
    {
      fields: vacuum,
      vacuumCleanerTask: { start: true, mode: SMART_MODE, suctionPower: STRONG_SUCTION },
    },
  ],
  [
    'has neither a mode nor a suction power if it stops the vacuum',
    { fields: { ...vacuum, vacuumCleanerStart: false }, vacuumCleanerTask: { start: false } },
  ],
  [
    'has no other field if it sends the vacuum to its dock',
    { fields: { ...vacuum, vacuumCleanerDockStatus: true }, vacuumCleanerTask: { dock: true } },
  ],
])('a task for a vacuum %s', (_, { fields, vacuumCleanerTask }) => {
  expect(buildTask(VACUUM, { vacuum: fields })).toStrictEqual({ ...deviceOfTask, vacuumCleanerTask });
});

it.each([
  ['only contains the fields for purifiers', { fields: airPuvra, airPuvraTask: airPuvra }],
  [
    'has neither a mode nor a duration if none is chosen',
    {
      fields: { ...airPuvra, runningMode: undefined, duration: 0 },
      airPuvraTask: { power: true, sceneId: 201, runningModeActive: false, powerOffOption: true },
    },
  ],
  [
    'has no other choices if it switches them off',
    {
      fields: { ...airPuvra, power: false },
      airPuvraTask: { power: false, sceneId: 0, runningModeActive: false, powerOffOption: false },
    },
  ],
])('a task for air purifiers %s', (_, { fields, airPuvraTask }) => {
  expect(buildTask(PURIFIER, { airPuvra: fields })).toStrictEqual({ ...deviceOfTask, airPuvraTask });
});

it('a task for a device that can’t run tasks has none of the fields', () => {
  expect(buildTask(ProductIds.PET_WATER_FOUNTAIN)).toStrictEqual(deviceOfTask);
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

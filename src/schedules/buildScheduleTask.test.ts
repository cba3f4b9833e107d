import { expect, it } from 'vitest';
import { ProductIds } from '#/core/productIds';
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

/** What the tasks for all products contain. */
const common = { name: 'Device', devices: ['device'], rooms: [], groups: [] };

/** Builds the task for a device of this product. The fields are those above, unless others are given. */
function buildTaskFor(productId: string, fields?: Partial<TaskEditorStates>) {
  const device = { localDeviceId: 'device', name: 'Device', productId };
  const entities = { selectedDevices: [device], selectedRooms: [], selectedDeviceGroups: [] };
  return buildScheduleTask({ lamp, vacuum, airPuvra, ...fields, entities });
}

it.each([
  ['only has the fields for lamps', { changed: {}, built: lamp }],
  [
    'that switches it off has neither a brightness nor a scene',
    { changed: { power: false }, built: { power: false, brightness: 0, sceneId: 0 } },
  ],
])('a task for a lamp %s', (_, { changed, built }) => {
  const task = buildTaskFor(LAMP, { lamp: { ...lamp, ...changed } });
  expect(task).toStrictEqual({ ...common, lampTask: built });
});

it.each([
  [
    'starts it has its mode and suction power',
    { changed: {}, built: { start: true, mode: SMART_MODE, suctionPower: STRONG_SUCTION } },
  ],
  [
    'stops it has neither a mode nor a suction power',
    { changed: { vacuumCleanerStart: false }, built: { start: false } },
  ],
  [
    'sends it to its dock has no other field',
    { changed: { vacuumCleanerDockStatus: true }, built: { dock: true } },
  ],
])('a task for a vacuum that %s', (_, { changed, built }) => {
  const task = buildTaskFor(VACUUM, { vacuum: { ...vacuum, ...changed } });
  expect(task).toStrictEqual({ ...common, vacuumCleanerTask: built });
});

it.each([
  ['only has the fields for purifiers', { changed: {}, built: airPuvra }],
  [
    'has neither a mode nor a duration if none is chosen',
    {
      changed: { runningMode: undefined, duration: 0 },
      built: { power: true, sceneId: SMOKING_SCENE, runningModeActive: false, powerOffOption: true },
    },
  ],
  [
    'that switches it off has no other choices',
    {
      changed: { power: false },
      built: { power: false, sceneId: 0, runningModeActive: false, powerOffOption: false },
    },
  ],
])('a task for an air purifier %s', (_, { changed, built }) => {
  const task = buildTaskFor(PURIFIER, { airPuvra: { ...airPuvra, ...changed } });
  expect(task).toStrictEqual({ ...common, airPuvraTask: built });
});

it('a task for a device that can’t run tasks has none of the fields', () => {
  expect(buildTaskFor(PET_WATER_FOUNTAIN)).toStrictEqual(common);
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

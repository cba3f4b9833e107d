import { expect, it } from 'vitest';
import { ProductIds } from '#/core/productIds';
import { createRoom, createWhiteLamp } from '#/devices/testing/records';
import { buildScheduleTask, type TaskEditorStates } from './buildScheduleTask';
import { SMART_MODE, STRONG_SUCTION } from './testing/vacuumModes';

const { E27: LAMP, ZR2: VACUUM, AIR_PUVRA: PURIFIER, PET_WATER_FOUNTAIN } = ProductIds;

const TV_TIME_SCENE = 105;
const SMOKING_SCENE = 201;
const AUTOMATIC_MODE = 5; // of an air purifier

// The editor of a task has fields for lamps, vacuums and air purifiers.
const lamp = { power: true, brightness: 40, sceneId: TV_TIME_SCENE };
const vacuum = {
  vacuumCleanerStart: true,
  vacuumCleanerDockStatus: false,
  vacuumCleanerMode: SMART_MODE,
  vacuumCleanerSuctionPower: STRONG_SUCTION,
};
/** The fields for vacuums, as a task stores them. */
const vacuumCleanerTask = { start: true, mode: SMART_MODE, suctionPower: STRONG_SUCTION };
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
  ['a lamp', { productId: LAMP, built: { lampTask: lamp } }],
  ['a vacuum', { productId: VACUUM, built: { vacuumCleanerTask } }],
  ['an air purifier', { productId: PURIFIER, built: { airPuvraTask: airPuvra } }],
  ['a water fountain', { productId: PET_WATER_FOUNTAIN, built: {} }], // can't run tasks
])('a task for %s only has the fields for this product', (_, { productId, built }) => {
  expect(buildTaskFor(productId)).toStrictEqual({ ...common, ...built });
});

it('a task that switches a lamp off has neither a brightness nor a scene', () => {
  const task = buildTaskFor(LAMP, { lamp: { ...lamp, power: false } });
  expect(task).toStrictEqual({ ...common, lampTask: { power: false, brightness: 0, sceneId: 0 } });
});

it('a task that stops a vacuum has neither a mode nor a suction power', () => {
  const task = buildTaskFor(VACUUM, { vacuum: { ...vacuum, vacuumCleanerStart: false } });
  expect(task).toStrictEqual({ ...common, vacuumCleanerTask: { start: false } });
});

it('a task that sends a vacuum to its dock has no other field', () => {
  const task = buildTaskFor(VACUUM, { vacuum: { ...vacuum, vacuumCleanerDockStatus: true } });
  expect(task).toStrictEqual({ ...common, vacuumCleanerTask: { dock: true } });
});

it('a task that switches an air purifier off has no other choices', () => {
  const task = buildTaskFor(PURIFIER, { airPuvra: { ...airPuvra, power: false } });
  const off = { power: false, sceneId: 0, runningModeActive: false, powerOffOption: false };
  expect(task).toStrictEqual({ ...common, airPuvraTask: off });
});

it('a task for an air purifier has neither a mode nor a duration if none is chosen', () => {
  const { runningMode, duration, ...others } = airPuvra;
  const task = buildTaskFor(PURIFIER, { airPuvra: { ...others, duration: 0 } });
  expect(task).toStrictEqual({ ...common, airPuvraTask: others });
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

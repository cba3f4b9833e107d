import { describe, expect, it } from 'vitest';
import { ProductIds } from '#/core/productIds';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
import { createAirPurifier, createVacuum, createWhiteLamp } from '#/devices/testing/deviceRecords';
import { buildScheduleTask, type TaskEditorStates } from './buildScheduleTask';
import { TaskEditLocation } from './taskEditor/taskEdit';
import { generateVacuumInitialState } from './taskEditor/vacuumTaskState';

// The editor of a task has fields for lamps, vacuums and air purifiers. The task contains only those for its device.

const allFields = {
  lamp: { power: true, brightness: 40, sceneId: 105 }, // the scene "TV Time"
  vacuum: {
    vacuumCleanerStart: true,
    vacuumCleanerDockStatus: false,
    vacuumCleanerMode: 3, // smart
    vacuumCleanerSuctionPower: 2,
  },
  airPuvra: {
    power: true,
    sceneId: 201, // the scene "Smoking"
    runningMode: 5, // automatic
    runningModeActive: false,
    duration: 10, // minutes
    powerOffOption: true,
  },
};

/** Builds a task for one device from all fields, some of which the user has changed. */
function buildTaskFor(device: DeviceRecord, changedFields: Partial<TaskEditorStates> = {}) {
  const entities = { selectedDevices: [device], selectedRooms: [], selectedDeviceGroups: [] };
  return buildScheduleTask({ ...allFields, ...changedFields, entities });
}

/** What each of these tasks contains, apart from the fields for its device. */
const forOneDevice = { name: 'Device', devices: ['device'], rooms: [], groups: [] };

it.each([
  [
    'contains only the fields for lamps',
    { change: {}, lampTask: { power: true, brightness: 40, sceneId: 105 } },
  ],
  [
    'has neither a brightness nor a scene if it switches lamps off',
    { change: { power: false }, lampTask: { power: false, brightness: 0, sceneId: 0 } },
  ],
])('a task for lamps %s', (_, { change, lampTask }) => {
  const lamp = createWhiteLamp('device', { name: 'Device' });
  const task = buildTaskFor(lamp, { lamp: { ...allFields.lamp, ...change } });
  expect(task).toStrictEqual({ ...forOneDevice, lampTask });
});

describe('a task for vacuums', () => {
  const vacuum = createVacuum('device', { name: 'Device' });

  it.each([
    [
      'contains only "start", the mode and the suction power if it starts the vacuum',
      { change: {}, vacuumCleanerTask: { start: true, mode: 3, suctionPower: 2 } },
    ],
    [
      'has neither a mode nor a suction power if it stops the vacuum',
      { change: { vacuumCleanerStart: false }, vacuumCleanerTask: { start: false } },
    ],
    [
      'has no other field if it sends the vacuum to its dock',
      { change: { vacuumCleanerDockStatus: true }, vacuumCleanerTask: { dock: true } },
    ],
  ])('%s', (_, { change, vacuumCleanerTask }) => {
    const task = buildTaskFor(vacuum, { vacuum: { ...allFields.vacuum, ...change } });
    expect(task).toStrictEqual({ ...forOneDevice, vacuumCleanerTask });
  });

  it('shows the same fields when the user opens it again', () => {
    const reopened = generateVacuumInitialState(TaskEditLocation.EDIT_TASK, { task: buildTaskFor(vacuum) });
    expect(reopened).toMatchObject(allFields.vacuum);
  });
});

it.each([
  ['contains only the fields for purifiers', { change: {}, airPuvraTask: allFields.airPuvra }],
  [
    'has neither a mode nor a duration if none is chosen',
    {
      change: { runningMode: undefined, duration: 0 },
      airPuvraTask: { power: true, sceneId: 201, runningModeActive: false, powerOffOption: true },
    },
  ],
  [
    'loses all other choices if it switches purifiers off',
    {
      change: { power: false },
      airPuvraTask: { power: false, sceneId: 0, runningModeActive: false, powerOffOption: false },
    },
  ],
])('a task for air purifiers %s', (_, { change, airPuvraTask }) => {
  const purifier = createAirPurifier('device', { name: 'Device' });
  const task = buildTaskFor(purifier, { airPuvra: { ...allFields.airPuvra, ...change } });
  expect(task).toStrictEqual({ ...forOneDevice, airPuvraTask });
});

it('a task for a device that can’t run tasks has none of the fields', () => {
  const fountain = { localDeviceId: 'device', name: 'Device', productId: ProductIds.PET_WATER_FOUNTAIN };
  expect(buildTaskFor(fountain)).toStrictEqual(forOneDevice);
});

it('the name of a task names a selected room instead of its lamps', () => {
  const ceilingLamp = createWhiteLamp('ceiling', { name: 'Ceiling lamp' });
  const hallLamp = createWhiteLamp('hall', { name: 'Hall lamp' });
  const kitchen: Room = { id: 'kitchen', name: 'Kitchen', icon: '', type: 'room', devices: [ceilingLamp] };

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

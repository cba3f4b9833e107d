import { describe, expect, it } from 'vitest';
import { ProductIds } from '#/core/productIds';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
import { createAirPurifier, createVacuum, createWhiteLamp } from '#/devices/testing/deviceRecords';
import { buildScheduleTask, type TaskEditorStates } from './buildScheduleTask';
import { TaskEditLocation } from './taskEditor/taskEdit';
import { generateVacuumInitialState } from './taskEditor/vacuumTaskState';

const lamp = createWhiteLamp('lamp');
const vacuum = createVacuum('vacuum');
const purifier = createAirPurifier('purifier');

/** The fields for each type of device, all of them filled in. */
const lampFields = { power: true, brightness: 40, sceneId: 105 };
const vacuumFields = {
  vacuumCleanerStart: true,
  vacuumCleanerDockStatus: false,
  vacuumCleanerMode: 3,
  vacuumCleanerSuctionPower: 2,
};
const purifierFields = {
  power: true,
  sceneId: 201,
  runningModeActive: false,
  runningMode: 5,
  duration: 10,
  powerOffOption: true,
};

it('names the selected room in place of its devices, but lists all of them', () => {
  const ceilingLamp = createWhiteLamp('ceiling', { name: 'Ceiling lamp' });
  const hallLamp = createWhiteLamp('hall', { name: 'Hall lamp' });
  const kitchen: Room = { id: 'kitchen', name: 'Kitchen', icon: '', type: 'room', devices: [ceilingLamp] };

  const task = buildScheduleTask({
    lamp: lampFields,
    vacuum: vacuumFields,
    airPuvra: purifierFields,
    entities: {
      selectedDevices: [ceilingLamp, hallLamp],
      selectedRooms: [kitchen],
      selectedDeviceGroups: [],
    },
  });

  expect(task).toMatchObject({
    name: 'Kitchen, Hall lamp',
    devices: ['ceiling', 'hall'],
    rooms: ['kitchen'],
    groups: [],
  });
});

describe('a task for lamps', () => {
  it('contains only the fields for lamps', () => {
    expect(buildPartFor(lamp)).toStrictEqual({ lampTask: lampFields });
  });

  it('has no brightness and no scene if it switches the lamps off', () => {
    expect(buildPartFor(lamp, { lamp: { ...lampFields, power: false } })).toStrictEqual({
      lampTask: { power: false, brightness: 0, sceneId: 0 },
    });
  });
});

describe('a task for a vacuum', () => {
  it('contains only the fields for vacuums', () => {
    expect(buildPartFor(vacuum)).toStrictEqual({
      vacuumCleanerTask: { start: true, mode: 3, suctionPower: 2 },
    });
  });

  it('has no mode if it stops the vacuum', () => {
    const stop = { ...vacuumFields, vacuumCleanerStart: false };

    expect(buildPartFor(vacuum, { vacuum: stop })).toStrictEqual({ vacuumCleanerTask: { start: false } });
  });

  it('only docks if the vacuum should return to its dock', () => {
    const dock = { ...vacuumFields, vacuumCleanerDockStatus: true };

    expect(buildPartFor(vacuum, { vacuum: dock })).toStrictEqual({ vacuumCleanerTask: { dock: true } });
  });

  it('opens as it was saved', () => {
    const { vacuumCleanerTask } = buildPartFor(vacuum);
    const task = { name: '', devices: [], rooms: [], groups: [], vacuumCleanerTask };

    expect(generateVacuumInitialState(TaskEditLocation.EDIT_TASK, { task })).toMatchObject(vacuumFields);
  });
});

describe('a task for an air purifier', () => {
  it('contains only the fields for purifiers', () => {
    expect(buildPartFor(purifier)).toStrictEqual({ airPuvraTask: purifierFields });
  });

  it('has no mode and no duration if none are chosen', () => {
    const { runningMode, duration, ...rest } = purifierFields;

    expect(buildPartFor(purifier, { airPuvra: { ...rest, duration: 0 } })).toStrictEqual({
      airPuvraTask: rest,
    });
  });

  it('has no scenario if it switches the purifier off', () => {
    expect(buildPartFor(purifier, { airPuvra: { ...purifierFields, power: false } })).toStrictEqual({
      airPuvraTask: { power: false, sceneId: 0, runningModeActive: false, powerOffOption: false },
    });
  });
});

it('contains nothing for devices that can’t run tasks', () => {
  const fountain = { localDeviceId: 'fountain', productId: ProductIds.PET_WATER_FOUNTAIN };

  expect(buildPartFor(fountain)).toStrictEqual({});
});

/** Returns the part of the task that says what the device does. */
function buildPartFor(device: DeviceRecord, change: Partial<TaskEditorStates> = {}) {
  const { name, devices, rooms, groups, ...part } = buildScheduleTask({
    lamp: lampFields,
    vacuum: vacuumFields,
    airPuvra: purifierFields,
    entities: { selectedDevices: [device], selectedRooms: [], selectedDeviceGroups: [] },
    ...change,
  });
  return part;
}

import { describe, expect, it } from 'vitest';
import { ProductIds } from '#/core/productIds';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
import { createAirPurifier, createVacuum, createWhiteLamp } from '#/devices/testing/deviceRecords';
import { buildScheduleTask, type TaskEditorStates } from './buildScheduleTask';
import { TaskEditLocation } from './taskEditor/taskEdit';
import { generateVacuumInitialState } from './taskEditor/vacuumTaskState';

/*
 * A task says what some devices do in a routine or timer. Its editor has fields for lamps, vacuums and air purifiers,
 * but the task only contains those for the selected devices. In these tests, the user has filled in all fields.
 */

const lampFields = { power: true, brightness: 40, sceneId: 105 };
const vacuumFields = {
  vacuumCleanerStart: true, // called `start` in a task
  vacuumCleanerDockStatus: false, // `dock`
  vacuumCleanerMode: 3, // `mode`
  vacuumCleanerSuctionPower: 2, // `suctionPower`
};
const purifierFields = {
  power: true,
  sceneId: 201,
  runningMode: 5,
  runningModeActive: false, // the purifier plays the scene, and the mode is only remembered
  duration: 10,
  powerOffOption: true,
};

/** What the user has filled in. The code calls air purifiers `airPuvra`. */
const allFields = { lamp: lampFields, vacuum: vacuumFields, airPuvra: purifierFields };

it('the name of a task names a selected room instead of the lamps in it', () => {
  const ceilingLamp = createWhiteLamp('ceiling', { name: 'Ceiling lamp' });
  const hallLamp = createWhiteLamp('hall', { name: 'Hall lamp' });
  const kitchen: Room = { id: 'kitchen', name: 'Kitchen', icon: '', type: 'room', devices: [ceilingLamp] };

  const task = buildScheduleTask({
    ...allFields,
    entities: {
      selectedDevices: [ceilingLamp, hallLamp],
      selectedRooms: [kitchen],
      selectedDeviceGroups: [],
    },
  });

  expect(task).toMatchObject({
    name: 'Kitchen, Hall lamp',
    devices: ['ceiling', 'hall'], // the task still lists both lamps
    rooms: ['kitchen'],
    groups: [],
  });
});

describe('a task for lamps', () => {
  const lamp = createWhiteLamp('lamp');

  it('contains only the fields for lamps', () => {
    expect(buildFromAllFields(lamp)).toStrictEqual({ lampTask: lampFields });
  });

  it('has 0 as its brightness and scene if it switches the lamps off', () => {
    const switchOff = { ...lampFields, power: false };
    expect(buildFromAllFields(lamp, { lamp: switchOff })).toStrictEqual({
      lampTask: { power: false, brightness: 0, sceneId: 0 }, // all three fields are required
    });
  });
});

describe('a task for a vacuum', () => {
  const vacuum = createVacuum('vacuum');

  it('contains only the fields for vacuums', () => {
    expect(buildFromAllFields(vacuum)).toStrictEqual({
      vacuumCleanerTask: { start: true, mode: 3, suctionPower: 2 },
    });
  });

  it('has no mode and no suction power if it stops the vacuum', () => {
    const stop = { ...vacuumFields, vacuumCleanerStart: false };
    expect(buildFromAllFields(vacuum, { vacuum: stop })).toStrictEqual({
      vacuumCleanerTask: { start: false },
    });
  });

  it('sends the vacuum to its dock instead of starting it if both were chosen', () => {
    const startAndDock = { ...vacuumFields, vacuumCleanerStart: true, vacuumCleanerDockStatus: true };
    expect(buildFromAllFields(vacuum, { vacuum: startAndDock })).toStrictEqual({
      vacuumCleanerTask: { dock: true },
    });
  });

  it('fills in the same fields when the user opens the task again', () => {
    const task = { name: '', devices: [], rooms: [], groups: [], ...buildFromAllFields(vacuum) };
    expect(generateVacuumInitialState(TaskEditLocation.EDIT_TASK, { task })).toMatchObject(vacuumFields);
  });
});

describe('a task for an air purifier', () => {
  const purifier = createAirPurifier('purifier');

  it('contains only the fields for purifiers', () => {
    expect(buildFromAllFields(purifier)).toStrictEqual({ airPuvraTask: purifierFields });
  });

  it('has no mode and no duration if none are chosen', () => {
    const withoutChoices = { ...purifierFields, runningMode: undefined, duration: 0 };
    expect(buildFromAllFields(purifier, { airPuvra: withoutChoices })).toStrictEqual({
      airPuvraTask: { power: true, sceneId: 201, runningModeActive: false, powerOffOption: true },
    });
  });

  it('loses all other choices if it switches the purifier off', () => {
    const switchOff = { ...purifierFields, power: false };
    expect(buildFromAllFields(purifier, { airPuvra: switchOff })).toStrictEqual({
      // 0 and `false` mean "none", because all four fields are required.
      airPuvraTask: { power: false, sceneId: 0, runningModeActive: false, powerOffOption: false },
    });
  });
});

it('a task for a device that can’t run tasks has none of the fields', () => {
  const fountain = { localDeviceId: 'fountain', productId: ProductIds.PET_WATER_FOUNTAIN };
  expect(buildFromAllFields(fountain)).toStrictEqual({});
});

/**
 * Fills in all fields of the editor, selects a device, and returns the task without its name and its lists of devices,
 * rooms and groups.
 */
function buildFromAllFields(device: DeviceRecord, changedFields: Partial<TaskEditorStates> = {}) {
  const { name, devices, rooms, groups, ...part } = buildScheduleTask({
    ...allFields,
    entities: { selectedDevices: [device], selectedRooms: [], selectedDeviceGroups: [] },
    ...changedFields,
  });
  return part;
}

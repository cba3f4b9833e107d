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
  lamp: { power: true, brightness: 40, sceneId: 105 },
  vacuum: {
    vacuumCleanerStart: true,
    vacuumCleanerDockStatus: false,
    vacuumCleanerMode: 3,
    vacuumCleanerSuctionPower: 2,
  },
  airPuvra: {
    power: true,
    sceneId: 201,
    runningMode: 5,
    runningModeActive: false,
    duration: 10,
    powerOffOption: true,
  },
};

/** Fills in all fields of the editor, and returns those that the task for this device contains. */
function buildTaskFor(device: DeviceRecord, changedFields: Partial<TaskEditorStates> = {}) {
  const entities = { selectedDevices: [device], selectedRooms: [], selectedDeviceGroups: [] };
  const task = buildScheduleTask({ ...allFields, ...changedFields, entities });
  const { name, devices, rooms, groups, ...fieldsForDevice } = task;
  return fieldsForDevice;
}

describe('a task for lamps', () => {
  const lamp = createWhiteLamp('lamp');

  it('contains only the fields for lamps', () => {
    expect(buildTaskFor(lamp)).toStrictEqual({ lampTask: { power: true, brightness: 40, sceneId: 105 } });
  });

  it('has neither a brightness nor a scene if it switches lamps off', () => {
    const task = buildTaskFor(lamp, { lamp: { ...allFields.lamp, power: false } });
    expect(task).toStrictEqual({ lampTask: { power: false, brightness: 0, sceneId: 0 } });
  });
});

describe('a task for vacuums', () => {
  const vacuum = createVacuum('vacuum');

  it('contains only "start", the mode and the suction power if it starts the vacuum', () => {
    const task = buildTaskFor(vacuum);
    expect(task).toStrictEqual({ vacuumCleanerTask: { start: true, mode: 3, suctionPower: 2 } });
  });

  it('has neither a mode nor a suction power if it stops the vacuum', () => {
    const task = buildTaskFor(vacuum, { vacuum: { ...allFields.vacuum, vacuumCleanerStart: false } });
    expect(task).toStrictEqual({ vacuumCleanerTask: { start: false } });
  });

  it('has no other field if it sends the vacuum to its dock', () => {
    const task = buildTaskFor(vacuum, { vacuum: { ...allFields.vacuum, vacuumCleanerDockStatus: true } });
    expect(task).toStrictEqual({ vacuumCleanerTask: { dock: true } });
  });

  it('shows the same fields when the user opens it again', () => {
    const task = { name: '', devices: [], rooms: [], groups: [], ...buildTaskFor(vacuum) };
    const reopened = generateVacuumInitialState(TaskEditLocation.EDIT_TASK, { task });
    expect(reopened).toMatchObject(allFields.vacuum);
  });
});

describe('a task for air purifiers', () => {
  const purifier = createAirPurifier('purifier');

  it('contains only the fields for purifiers', () => {
    expect(buildTaskFor(purifier)).toStrictEqual({ airPuvraTask: allFields.airPuvra });
  });

  it('has neither a mode nor a duration if none is chosen', () => {
    const fields = { ...allFields.airPuvra, runningMode: undefined, duration: 0 };
    const task = buildTaskFor(purifier, { airPuvra: fields });
    expect(task).toStrictEqual({
      airPuvraTask: { power: true, sceneId: 201, runningModeActive: false, powerOffOption: true },
    });
  });

  it('loses all other choices if it switches purifiers off', () => {
    const task = buildTaskFor(purifier, { airPuvra: { ...allFields.airPuvra, power: false } });
    expect(task).toStrictEqual({
      airPuvraTask: { power: false, sceneId: 0, runningModeActive: false, powerOffOption: false },
    });
  });
});

it('a task for a device that can’t run tasks has none of the fields', () => {
  const fountain = { localDeviceId: 'fountain', productId: ProductIds.PET_WATER_FOUNTAIN };
  expect(buildTaskFor(fountain)).toStrictEqual({});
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

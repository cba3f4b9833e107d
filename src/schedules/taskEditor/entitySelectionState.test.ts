import { describe, expect, it } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
import { createVacuum, createWhiteLamp } from '#/devices/testing/deviceRecords';
import { automationWith, taskWith } from '../testing/editedRecords';
import {
  type EntitySelectionState,
  entityActions,
  entityReducer,
  generateEntityInitialState,
} from './entitySelectionState';
import { TaskEditLocation, type TaskEditParams } from './taskEdit';

/*
 * Tasks and automations list their devices, of which some may have been removed since. When one is opened, its editor
 * selects those that are left, and the rooms to which they belong:
 * - A task names its rooms. It has devices of one type, so a room may also have devices of other types.
 * - An automation doesn't name rooms. A room is selected if the automation has all of its devices.
 */

const deskLamp = createWhiteLamp('desk lamp');
const floorLamp = createWhiteLamp('floor lamp');
const vacuum = createVacuum('vacuum');

describe('the editor of a task', () => {
  it('selects nothing if the task is new', () => {
    const lounge = createRoom('lounge', [deskLamp]);
    const newTask = {};
    expect(openTask(newTask, { rooms: [lounge] })).toEqual({ devices: [], rooms: [] });
  });

  it('selects the task’s devices and rooms that still exist', () => {
    const lounge = createRoom('lounge', [deskLamp, floorLamp]);
    const nameThatEveryObjectHas = 'constructor';
    const task = taskWith({
      devices: ['floor lamp', 'removed', nameThatEveryObjectHas, 'desk lamp'],
      rooms: ['lounge', 'removed'],
    });
    expect(openTask(task, { rooms: [lounge] })).toEqual({
      devices: ['floor lamp', 'desk lamp'],
      rooms: ['lounge'],
    });
  });

  it('selects only the rooms that the task names', () => {
    const lounge = createRoom('lounge', [deskLamp]);
    const office = createRoom('office', [deskLamp]);
    const task = taskWith({ devices: ['desk lamp'], rooms: ['lounge'] });
    expect(openTask(task, { rooms: [lounge, office] }).rooms).toEqual(['lounge']);
  });

  it('selects no room to which another lamp has been added', () => {
    const lounge = createRoom('lounge', [deskLamp, floorLamp]);
    const task = taskWith({ devices: ['desk lamp'], rooms: ['lounge'] });
    expect(openTask(task, { rooms: [lounge] })).toEqual({ devices: ['desk lamp'], rooms: [] });
  });

  it('selects a room even if it also has devices of another type', () => {
    const hall = createRoom('hall', [deskLamp, vacuum]);
    const task = taskWith({ devices: ['desk lamp'], rooms: ['hall'] });
    expect(openTask(task, { rooms: [hall] })).toEqual({ devices: ['desk lamp'], rooms: ['hall'] });
  });

  it('selects no room that has none of the task’s devices any more', () => {
    const hall = createRoom('hall', [vacuum]);
    const task = taskWith({ devices: ['floor lamp'], rooms: ['hall'] });
    expect(openTask(task, { rooms: [hall] })).toEqual({ devices: ['floor lamp'], rooms: [] });
  });
});

describe('the editor of an automation', () => {
  it('selects each room whose devices are all in the automation', () => {
    const lounge = createRoom('lounge', [deskLamp, floorLamp]);
    const hall = createRoom('hall', [deskLamp, vacuum]); // the vacuum isn't in the automation
    const emptyRoom = createRoom('empty room', []);
    const condition = automationFor(['floor lamp', 'desk lamp']);
    expect(
      openWith(TaskEditLocation.AUTOMATION_EDIT_CONDITION, condition, [lounge, hall, emptyRoom]),
    ).toEqual({ devices: ['floor lamp', 'desk lamp'], rooms: ['lounge'] });
  });

  it('leaves out removed devices', () => {
    const action = automationFor(['desk lamp', 'removed']);
    expect(openWith(TaskEditLocation.AUTOMATION_EDIT_ACTION, action, []).devices).toEqual(['desk lamp']);
  });
});

// Until the user chooses devices, a saved task keeps those that this phone doesn't know, or not any more.
it('devices that the user chooses replace all others, even those unknown to this phone', () => {
  const task = taskWith({ devices: ['desk lamp', 'unknown'] });
  const opened = generateEntityInitialState(TaskEditLocation.EDIT_TASK, createHome([]), task);
  expect(opened.unknownDevices).toHaveLength(1);

  const selection = chooseDevices(opened, [vacuum]);

  // There are no `unknownDevices` any more.
  expect(selection).toEqual({ selectedDevices: [vacuum], selectedRooms: [], selectedDeviceGroups: [] });
});

/** Returns the selection after the user has chosen these devices. */
function chooseDevices(opened: EntitySelectionState, devices: DeviceRecord[]) {
  let selection = opened;
  const choose = entityActions.setSelectedDevices((action) => {
    selection = entityReducer(opened, action);
  });
  choose(devices);
  return selection;
}

function automationFor(deviceIds: string[]) {
  const anyState = {};
  return automationWith(anyState, deviceIds);
}

function openTask(task: TaskEditParams, { rooms }: { rooms: Room[] }) {
  return openWith(TaskEditLocation.EDIT_TASK, task, rooms);
}

/** Returns the ids of the devices and rooms that are selected when an editor opens. */
function openWith(editor: TaskEditLocation, edited: TaskEditParams, rooms: Room[]) {
  const { selectedDevices, selectedRooms } = generateEntityInitialState(editor, createHome(rooms), edited);
  return {
    devices: selectedDevices.map(({ localDeviceId }) => localDeviceId),
    rooms: selectedRooms.map(({ id }) => id),
  };
}

/** Creates a home with two lamps and a vacuum. */
function createHome(rooms: Room[]) {
  return {
    devices: { 'desk lamp': deskLamp, 'floor lamp': floorLamp, vacuum },
    rooms,
    deviceGroups: [],
  };
}

function createRoom(id: string, devices: DeviceRecord[]): Room {
  return { id, name: id, icon: '', type: 'room', devices };
}

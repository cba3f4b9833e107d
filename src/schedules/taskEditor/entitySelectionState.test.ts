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
import type { FieldAction } from './fieldActions';
import { TaskEditLocation, type TaskEditParams } from './taskEdit';

// When a user opens a task or an automation, its editor selects the devices that it contains, and their rooms.

const deskLamp = createWhiteLamp('desk lamp');
const floorLamp = createWhiteLamp('floor lamp');
const vacuum = createVacuum('vacuum');

// A room is selected if the task names it, and contains all lamps in it.
describe('the editor of a task', () => {
  it('selects nothing if the task is new', () => {
    const lounge = createRoom('lounge', [deskLamp]);
    const newTask = {};
    expect(openTask(newTask, { rooms: [lounge] })).toEqual({ devices: [], rooms: [] });
  });

  it('selects the task’s devices and rooms that still exist', () => {
    const lounge = createRoom('lounge', [deskLamp, floorLamp]);
    const task = taskWith({
      devices: ['floor lamp', 'removed', 'desk lamp'],
      rooms: ['lounge', 'removed'],
    });
    expect(openTask(task, { rooms: [lounge] })).toEqual({
      devices: ['floor lamp', 'desk lamp'],
      rooms: ['lounge'],
    });
  });

  it('selects no device for the id "constructor", which every JavaScript object has as a property', () => {
    const task = taskWith({ devices: ['constructor', 'desk lamp'] });
    expect(openTask(task, { rooms: [] }).devices).toEqual(['desk lamp']);
  });

  it('selects only rooms that are in the task', () => {
    const lounge = createRoom('lounge', [deskLamp]);
    const office = createRoom('office', [deskLamp]);
    const task = taskWith({ devices: ['desk lamp'], rooms: ['lounge'] });
    expect(openTask(task, { rooms: [lounge, office] }).rooms).toEqual(['lounge']);
  });

  it('doesn’t select a room with a lamp that isn’t in the task', () => {
    const lounge = createRoom('lounge', [deskLamp, floorLamp]);
    const task = taskWith({ devices: ['desk lamp'], rooms: ['lounge'] });
    expect(openTask(task, { rooms: [lounge] })).toEqual({ devices: ['desk lamp'], rooms: [] });
  });

  it('selects a room that also has a vacuum, because the task is only for lamps', () => {
    const hall = createRoom('hall', [deskLamp, vacuum]);
    const task = taskWith({ devices: ['desk lamp'], rooms: ['hall'] });
    expect(openTask(task, { rooms: [hall] })).toEqual({ devices: ['desk lamp'], rooms: ['hall'] });
  });

  it('doesn’t select a room that has no lamps any more', () => {
    const hall = createRoom('hall', [vacuum]); // The floor lamp was moved to another room.
    const task = taskWith({ devices: ['floor lamp'], rooms: ['hall'] });
    expect(openTask(task, { rooms: [hall] })).toEqual({ devices: ['floor lamp'], rooms: [] });
  });
});

// Automations store no rooms. A room is selected if the automation contains all devices in it, including vacuums.
describe('the editor of an automation', () => {
  it('selects each room whose devices are all in the automation', () => {
    const lounge = createRoom('lounge', [deskLamp, floorLamp]); // both are in the automation
    const hall = createRoom('hall', [deskLamp, vacuum]); // the vacuum isn't in the automation
    const emptyRoom = createRoom('empty room', []);
    const condition = automationFor(['floor lamp', 'desk lamp']);
    expect(openCondition(condition, { rooms: [lounge, hall, emptyRoom] })).toEqual({
      devices: ['floor lamp', 'desk lamp'],
      rooms: ['lounge'],
    });
  });

  it('leaves out removed devices', () => {
    const action = automationFor(['desk lamp', 'removed']);
    expect(openAction(action, { rooms: [] }).devices).toEqual(['desk lamp']);
  });
});

// The editor keeps removed devices as `unknownDevices`, until the user changes the selection.
it('devices that the user chooses replace all others, including removed devices', () => {
  const task = taskWith({ devices: ['desk lamp', 'removed'] });
  const opened = generateEntityInitialState(TaskEditLocation.EDIT_TASK, createHome([]), task);
  expect(opened.unknownDevices).toHaveLength(1);

  const selection = chooseDevices(opened, [vacuum]);

  expect(selection).toEqual({ selectedDevices: [vacuum], selectedRooms: [], selectedDeviceGroups: [] });
});

/** Returns the selection after the user has chosen these devices. */
function chooseDevices(opened: EntitySelectionState, devices: DeviceRecord[]) {
  let selection = opened;
  const dispatch = (action: FieldAction) => {
    selection = entityReducer(selection, action);
  };
  entityActions.setSelectedDevices(dispatch)(devices);
  return selection;
}

function automationFor(deviceIds: string[]) {
  const stateOfDevices = {}; // doesn't matter for the selection
  return automationWith(stateOfDevices, deviceIds);
}

function openTask(task: TaskEditParams, { rooms }: { rooms: Room[] }) {
  return openEditor(TaskEditLocation.EDIT_TASK, task, rooms);
}

function openCondition(condition: TaskEditParams, { rooms }: { rooms: Room[] }) {
  return openEditor(TaskEditLocation.AUTOMATION_EDIT_CONDITION, condition, rooms);
}

function openAction(action: TaskEditParams, { rooms }: { rooms: Room[] }) {
  return openEditor(TaskEditLocation.AUTOMATION_EDIT_ACTION, action, rooms);
}

/** Returns the ids of the devices and rooms that are selected when an editor opens. */
function openEditor(editor: TaskEditLocation, edited: TaskEditParams, rooms: Room[]) {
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

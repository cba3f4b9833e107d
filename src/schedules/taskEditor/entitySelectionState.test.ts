import { describe, expect, it } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
import { createVacuum, createWhiteLamp } from '#/devices/testing/deviceRecords';
import { automationWith, taskWith } from '../testing/editedRecords';
import { entityActions, entityReducer, generateEntityInitialState } from './entitySelectionState';
import { TaskEditLocation, type TaskEditParams } from './taskEdit';

const { EDIT_TASK, AUTOMATION_EDIT_ACTION, AUTOMATION_EDIT_CONDITION } = TaskEditLocation;

const deskLamp = createWhiteLamp('desk lamp');
const floorLamp = createWhiteLamp('floor lamp');
const vacuum = createVacuum('vacuum');

const home = {
  devices: { 'desk lamp': deskLamp, 'floor lamp': floorLamp, vacuum },
  rooms: [
    createRoom('lounge', [deskLamp, floorLamp]),
    createRoom('office', [deskLamp]),
    createRoom('hall', [deskLamp, vacuum]),
    createRoom('empty room', []),
  ],
  deviceGroups: [],
};

describe('an editor for a task', () => {
  it('opens without a selection if the task is new', () => {
    expect(openWith(EDIT_TASK, {})).toEqual({ devices: [], rooms: [] });
  });

  it('selects the devices and rooms of the task that still exist', () => {
    const task = taskWith({
      devices: ['floor lamp', 'removed', 'constructor', 'desk lamp'],
      rooms: ['lounge', 'removed'],
    });

    expect(openWith(EDIT_TASK, task)).toEqual({ devices: ['floor lamp', 'desk lamp'], rooms: ['lounge'] });
  });

  it('doesn’t select a room to which another lamp has been added', () => {
    const task = taskWith({ devices: ['desk lamp'], rooms: ['lounge'] });

    expect(openWith(EDIT_TASK, task)).toEqual({ devices: ['desk lamp'], rooms: [] });
  });

  it('selects a room even if it also has devices of another type', () => {
    const task = taskWith({ devices: ['desk lamp'], rooms: ['hall'] });

    expect(openWith(EDIT_TASK, task)).toEqual({ devices: ['desk lamp'], rooms: ['hall'] });
  });

  it('doesn’t select a room that no longer contains a device of the task', () => {
    const task = taskWith({ devices: ['floor lamp'], rooms: ['hall'] });

    expect(openWith(EDIT_TASK, task)).toEqual({ devices: ['floor lamp'], rooms: [] });
  });
});

describe('an editor for an automation', () => {
  it('selects all rooms whose devices are in the automation', () => {
    const condition = automationWith({}, ['floor lamp', 'desk lamp']);

    expect(openWith(AUTOMATION_EDIT_CONDITION, condition)).toEqual({
      devices: ['floor lamp', 'desk lamp'],
      rooms: ['lounge', 'office'],
    });
  });

  it('leaves out removed devices', () => {
    const action = automationWith({}, ['desk lamp', 'removed']);

    expect(openWith(AUTOMATION_EDIT_ACTION, action)).toEqual({ devices: ['desk lamp'], rooms: ['office'] });
  });
});

it('replaces the selected devices with those that the user chooses', () => {
  let selection = generateEntityInitialState(
    EDIT_TASK,
    home,
    taskWith({ devices: ['desk lamp', 'removed'] }),
  );
  const choose = entityActions.setSelectedDevices((action) => {
    selection = entityReducer(selection, action);
  });

  choose([vacuum]);

  expect(selection).toEqual({ selectedDevices: [vacuum], selectedRooms: [], selectedDeviceGroups: [] });
});

/** Returns the ids of the devices and rooms that are selected when an editor opens. */
function openWith(editor: TaskEditLocation, edited: TaskEditParams) {
  const { selectedDevices, selectedRooms } = generateEntityInitialState(editor, home, edited);
  return {
    devices: selectedDevices.map(({ localDeviceId }) => localDeviceId),
    rooms: selectedRooms.map(({ id }) => id),
  };
}

function createRoom(id: string, devices: DeviceRecord[]): Room {
  return { id, name: id, icon: '', type: 'room', devices };
}

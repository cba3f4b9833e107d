import { describe, expect, it } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { createVacuum, createWhiteLamp } from '#/devices/testing/deviceRecords';
import { automationWith, taskWith } from '../testing/editedRecords';
import { entityActions, entityReducer, generateEntityInitialState } from './entitySelectionState';
import type { FieldAction } from './fieldActions';
import { TaskEditLocation, type TaskEditParams } from './taskEdit';

// When a user opens a task or an automation, its editor selects the devices that it contains, and their rooms.

const deskLamp = createWhiteLamp('desk lamp');
const floorLamp = createWhiteLamp('floor lamp');
const vacuum = createVacuum('vacuum');
const devicesAtHome = { 'desk lamp': deskLamp, 'floor lamp': floorLamp, vacuum };

function getSelectedIds(editor: TaskEditLocation, edited: TaskEditParams, rooms: Room[]) {
  const home = { devices: devicesAtHome, rooms, deviceGroups: [] };
  const { selectedDevices, selectedRooms } = generateEntityInitialState(editor, home, edited);
  return {
    devices: selectedDevices.map(({ localDeviceId }) => localDeviceId),
    rooms: selectedRooms.map(({ id }) => id),
  };
}

// A room is selected if the task names it, and contains all lamps in it.
describe('the editor of a task', () => {
  function selectedInTask(task: Partial<ScheduleTask>, rooms: Room[]) {
    return getSelectedIds(TaskEditLocation.EDIT_TASK, taskWith(task), rooms);
  }

  it('selects nothing if the task is new', () => {
    const rooms = [createRoom('lounge', [deskLamp])];
    expect(getSelectedIds(TaskEditLocation.EDIT_TASK, {}, rooms)).toEqual({ devices: [], rooms: [] });
  });

  it('selects the devices and rooms of the task', () => {
    const rooms = [createRoom('lounge', [deskLamp, floorLamp])];
    const task = { devices: ['floor lamp', 'desk lamp'], rooms: ['lounge'] };
    expect(selectedInTask(task, rooms)).toEqual(task);
  });

  it('doesn’t select devices and rooms that no longer exist', () => {
    const task = { devices: ['removed lamp', 'desk lamp'], rooms: ['removed room'] };
    expect(selectedInTask(task, [])).toEqual({ devices: ['desk lamp'], rooms: [] });
  });

  // Every JavaScript object has a property with this name.
  it('finds no device with the id "constructor"', () => {
    const task = { devices: ['constructor', 'desk lamp'] };
    expect(selectedInTask(task, [])).toEqual({ devices: ['desk lamp'], rooms: [] });
  });

  it('leaves out rooms that the task doesn’t name', () => {
    const rooms = [createRoom('lounge', [deskLamp]), createRoom('office', [deskLamp])];
    const task = { devices: ['desk lamp'], rooms: ['lounge'] };
    expect(selectedInTask(task, rooms)).toEqual(task);
  });

  it('leaves out a room with a lamp that isn’t in the task', () => {
    const rooms = [createRoom('lounge', [deskLamp, floorLamp])];
    const task = { devices: ['desk lamp'], rooms: ['lounge'] };
    expect(selectedInTask(task, rooms)).toEqual({ devices: ['desk lamp'], rooms: [] });
  });

  it('selects a room if all its lamps are in the task, even if its vacuum isn’t', () => {
    const rooms = [createRoom('hall', [deskLamp, vacuum])];
    const task = { devices: ['desk lamp'], rooms: ['hall'] };
    expect(selectedInTask(task, rooms)).toEqual(task);
  });

  it('leaves out a room that has no lamps any more', () => {
    const rooms = [createRoom('hall', [vacuum])];
    const task = { devices: ['desk lamp'], rooms: ['hall'] };
    expect(selectedInTask(task, rooms)).toEqual({ devices: ['desk lamp'], rooms: [] });
  });
});

// Automations store no rooms. A room is selected if the automation contains all devices in it, including vacuums.
describe('the editor of an automation', () => {
  it('selects a room if all its devices are in the automation', () => {
    const rooms = [createRoom('lounge', [deskLamp, floorLamp]), createRoom('empty room', [])];
    const selected = selectedInCondition(['floor lamp', 'desk lamp'], rooms);
    expect(selected).toEqual({ devices: ['floor lamp', 'desk lamp'], rooms: ['lounge'] });
  });

  it('leaves out a room if all its lamps are in the automation, but its vacuum isn’t', () => {
    const rooms = [createRoom('hall', [deskLamp, vacuum])];
    const selected = selectedInCondition(['desk lamp'], rooms);
    expect(selected).toEqual({ devices: ['desk lamp'], rooms: [] });
  });

  it('doesn’t select removed devices', () => {
    const action = automationWith({}, ['desk lamp', 'removed lamp']);
    const selected = getSelectedIds(TaskEditLocation.AUTOMATION_EDIT_ACTION, action, []);
    expect(selected).toEqual({ devices: ['desk lamp'], rooms: [] });
  });

  function selectedInCondition(deviceIds: string[], rooms: Room[]) {
    return getSelectedIds(TaskEditLocation.AUTOMATION_EDIT_CONDITION, automationWith({}, deviceIds), rooms);
  }
});

describe('when the user opens a task with a removed lamp,', () => {
  const task = taskWith({ devices: ['desk lamp', 'removed lamp'] });
  const home = { devices: devicesAtHome, rooms: [], deviceGroups: [] };
  const opened = generateEntityInitialState(TaskEditLocation.EDIT_TASK, home, task);

  it('the lamp isn’t selected, but listed as unknown', () => {
    expect(opened.selectedDevices).toEqual([deskLamp]);
    expect(opened.unknownDevices).toMatchObject([{ localDeviceId: 'removed lamp' }]);
  });

  it('a new choice of devices also removes the unknown lamp', () => {
    let form = opened;
    const dispatch = (action: FieldAction) => {
      form = entityReducer(form, action);
    };
    entityActions.setSelectedDevices(dispatch)([vacuum]);

    expect(form).toEqual({ selectedDevices: [vacuum], selectedRooms: [], selectedDeviceGroups: [] });
  });
});

function createRoom(id: string, devices: DeviceRecord[]): Room {
  return { id, name: id, icon: '', type: 'room', devices };
}

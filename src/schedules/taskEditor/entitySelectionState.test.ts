import { beforeEach, describe, expect, it } from 'vitest';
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
import { lampActions } from './lampTaskState';
import { TaskEditLocation, type TaskEditParams } from './taskEdit';

// Tasks and automations say what some devices do. When a user opens one, its editor selects these devices and their rooms.

const deskLamp = createWhiteLamp('desk lamp');
const floorLamp = createWhiteLamp('floor lamp');
const vacuum = createVacuum('vacuum');
const devices = { 'desk lamp': deskLamp, 'floor lamp': floorLamp, vacuum };

const createRoom = (id: string, members: Room['devices']): Room => ({
  id,
  name: id,
  icon: '',
  type: 'room',
  devices: members,
});
const lounge = createRoom('lounge', [deskLamp, floorLamp]);
const office = createRoom('office', [deskLamp]);
const hall = createRoom('hall', [deskLamp, vacuum]);
const vacuumRoom = createRoom('vacuum room', [vacuum]);
const emptyRoom = createRoom('empty room', []);

const nothing: EntitySelectionState = {
  selectedDevices: [],
  selectedRooms: [],
  selectedDeviceGroups: [],
  unknownDevices: [],
};

const open = (editor: TaskEditLocation, saved: TaskEditParams, rooms: Room[] = []) =>
  generateEntityInitialState(editor, { devices, rooms, deviceGroups: [] }, saved);

it('the editor of a new task selects nothing', () => {
  expect(open(TaskEditLocation.EDIT_TASK, {}, [office])).toEqual(nothing);
});

describe('the editor of a task', () => {
  it.each([
    [
      'selects the devices and rooms of the task',
      {
        task: { devices: ['floor lamp', 'desk lamp'], rooms: ['lounge'] },
        rooms: [lounge],
        selected: { selectedDevices: [floorLamp, deskLamp], selectedRooms: [lounge] },
      },
    ],
    [
      'doesn’t select rooms that aren’t in the task, even if their devices are',
      {
        task: { devices: ['desk lamp'], rooms: ['office'] },
        rooms: [office, createRoom('study', [deskLamp])],
        selected: { selectedDevices: [deskLamp], selectedRooms: [office] },
      },
    ],
    [
      'no longer selects a room once it has a lamp that isn’t in the task',
      {
        task: { devices: ['desk lamp'], rooms: ['lounge'] },
        rooms: [lounge],
        selected: { selectedDevices: [deskLamp] },
      },
    ],
    [
      'selects a room without its vacuum if the task is for lamps',
      {
        task: { devices: ['desk lamp'], rooms: ['hall'] },
        rooms: [hall],
        selected: { selectedDevices: [deskLamp], selectedRooms: [hall] },
      },
    ],
    [
      'no longer selects a room once all its lamps have been moved elsewhere',
      {
        task: { devices: ['desk lamp'], rooms: ['vacuum room'] },
        rooms: [vacuumRoom],
        selected: { selectedDevices: [deskLamp] },
      },
    ],
    [
      'doesn’t select removed rooms',
      {
        task: { devices: ['desk lamp'], rooms: ['removed room'] },
        rooms: [],
        selected: { selectedDevices: [deskLamp] },
      },
    ],
  ])('%s', (_, { task, rooms, selected }) => {
    expect(open(TaskEditLocation.EDIT_TASK, taskWith(task), rooms)).toEqual({ ...nothing, ...selected });
  });
});

// Another phone has just set up a new lamp, and added it to the task. This phone doesn't know the lamp yet. It can't
// show it as selected, but mustn't remove it from the task either.
describe('a lamp that only another phone knows', () => {
  let task: EntitySelectionState;
  beforeEach(() => {
    task = open(TaskEditLocation.EDIT_TASK, taskWith({ devices: ['new lamp', 'desk lamp'] }));
  });

  it('is kept separately from the selected devices', () => {
    expect(task).toEqual({
      ...nothing,
      selectedDevices: [deskLamp],
      unknownDevices: [{ localDeviceId: 'new lamp', productId: deskLamp.productId }],
    });
  });

  it('is still kept if the user only changes the brightness', () => {
    expect(entityReducer(task, lampActions.setBrightness(50))).toEqual(task);
  });

  it('is no longer kept if the user selects a vacuum, because that replaces all devices of the task', () => {
    let changed = task;
    const dispatch = (action: FieldAction) => {
      changed = entityReducer(changed, action);
    };
    entityActions.setSelectedDevices(dispatch)([vacuum]);

    // An empty list would mean that the selection is still the one of the task.
    expect(changed).toEqual({ ...nothing, selectedDevices: [vacuum], unknownDevices: undefined });
  });

  it('can have the id "constructor", although every JavaScript object has a property with this name', () => {
    const opened = open(TaskEditLocation.EDIT_TASK, taskWith({ devices: ['constructor'] }));
    expect(opened).toMatchObject({ selectedDevices: [], unknownDevices: [{ localDeviceId: 'constructor' }] });
  });
});

// Automations only store devices. When a user opens one, the app also selects each room whose devices it all contains.
describe.each([
  ['trigger', TaskEditLocation.AUTOMATION_EDIT_TRIGGER],
  ['condition', TaskEditLocation.AUTOMATION_EDIT_CONDITION],
  ['action', TaskEditLocation.AUTOMATION_EDIT_ACTION],
])('in the editor for the %s of an automation,', (_, editor) => {
  it('a room is selected if all its devices are in the automation', () => {
    const saved = automationWith({}, ['floor lamp', 'desk lamp']);
    expect(open(editor, saved, [lounge, emptyRoom])).toEqual({
      ...nothing,
      selectedDevices: [floorLamp, deskLamp],
      selectedRooms: [lounge],
    });
  });

  it('a room isn’t selected if its vacuum is missing from the automation', () => {
    const saved = automationWith({}, ['desk lamp']);
    expect(open(editor, saved, [hall])).toEqual({ ...nothing, selectedDevices: [deskLamp] });
  });

  it('a removed device isn’t selected, but listed separately', () => {
    const saved = automationWith({}, ['desk lamp', 'removed lamp']);
    expect(open(editor, saved)).toMatchObject({
      selectedDevices: [deskLamp],
      unknownDevices: [{ localDeviceId: 'removed lamp' }],
    });
  });
});

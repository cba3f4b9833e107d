import { describe, expect, it } from 'vitest';
import type { Room } from '#/devices/roomsSlice';
import { createRoom, createVacuum, createWhiteLamp } from '#/devices/testing/records';
import { type EditedRecord, newTask, taskWith } from '../testing/editedRecords';
import { entityReducer, generateEntityInitialState } from './entitySelectionState';
import { lampActions } from './lampTaskState';
import { TaskEditLocation } from './taskEdit';

const {
  AUTOMATION_EDIT_ACTION: ACTION,
  AUTOMATION_EDIT_TRIGGER: TRIGGER,
  AUTOMATION_EDIT_CONDITION: CONDITION,
} = TaskEditLocation;

// Tasks and automations say what some devices do. When a user opens one, its editor selects these devices and their rooms.

const deskLamp = createWhiteLamp('desk lamp');
const floorLamp = createWhiteLamp('floor lamp');
const vacuum = createVacuum('vacuum');
const devices = { 'desk lamp': deskLamp, 'floor lamp': floorLamp, vacuum };

const nothing = { selectedDevices: [], selectedRooms: [], selectedDeviceGroups: [], unknownDevices: [] };

/** Opens an editor in a home with the devices above and these rooms. */
const open = ({ editor, saved }: EditedRecord, rooms: Room[] = []) =>
  generateEntityInitialState(editor, { devices, rooms, deviceGroups: [] }, saved);

describe('the editor of a task', () => {
  it('selects nothing if the task is new', () => {
    const office = createRoom('office', [deskLamp]);
    expect(open(newTask, [office])).toEqual(nothing);
  });

  it('selects the devices and rooms of the task, but neither removed rooms nor others with the same devices', () => {
    const lounge = createRoom('lounge', [deskLamp, floorLamp]);
    const study = createRoom('study', [deskLamp, floorLamp]);
    const task = taskWith({ devices: ['floor lamp', 'desk lamp'], rooms: ['lounge', 'removed room'] });

    expect(open(task, [lounge, study])).toEqual({
      ...nothing,
      selectedDevices: [floorLamp, deskLamp],
      selectedRooms: [lounge],
    });
  });
});

// The user has selected the hall for a task when its only device was the desk lamp.
describe('a room of a task', () => {
  it.each([
    [
      'stays selected if it gets a vacuum, because the task is for lamps',
      { hall: [deskLamp, vacuum], selectedRooms: ['hall'] },
    ],
    ['is no longer selected if it gets another lamp', { hall: [deskLamp, floorLamp], selectedRooms: [] }],
    ['is no longer selected if its lamp is moved elsewhere', { hall: [vacuum], selectedRooms: [] }],
  ])('%s', (_, { hall, selectedRooms }) => {
    const task = taskWith({ devices: ['desk lamp'], rooms: ['hall'] });
    const opened = open(task, [createRoom('hall', hall)]);

    expect(opened.selectedRooms.map(({ id }) => id)).toEqual(selectedRooms);
    expect(opened.selectedDevices).toEqual([deskLamp]);
  });
});

// Another phone has just set up a new lamp, and added it to the task. This phone doesn't know the lamp yet. It can't
// show it as selected, but mustn't remove it from the task either.
describe('a lamp that only another phone knows', () => {
  const task = taskWith({ devices: ['new lamp', 'desk lamp'] });

  it('is kept separately from the selected devices', () => {
    expect(open(task)).toEqual({
      ...nothing,
      selectedDevices: [deskLamp],
      unknownDevices: [{ localDeviceId: 'new lamp', productId: deskLamp.productId }],
    });
  });

  it('is still kept if the user only changes the brightness', () => {
    const opened = open(task);
    expect(entityReducer(opened, lampActions.setBrightness(50))).toEqual(opened);
  });

  it('is no longer kept if the user selects a vacuum, because that replaces all devices of the task', () => {
    expect(entityReducer(open(task), { type: 'setSelectedDevices', payload: [vacuum] })).toEqual({
      ...nothing,
      selectedDevices: [vacuum],
      unknownDevices: undefined, // an empty list would mean that the selection is still the one of the task
    });
  });

  it('can have the id "constructor", although every JavaScript object has a property with this name', () => {
    const opened = open(taskWith({ devices: ['constructor'] }));
    expect(opened).toMatchObject({ selectedDevices: [], unknownDevices: [{ localDeviceId: 'constructor' }] });
  });
});

describe('the editor of an automation', () => {
  const lamps = { entityInfo: [floorLamp, deskLamp] };

  it.each([
    ['an action', { editor: ACTION, saved: { action: lamps } }],
    ['a trigger', { editor: TRIGGER, saved: { trigger: { device: lamps } } }],
    ['a condition', { editor: CONDITION, saved: { condition: { device: lamps } } }],
  ])('selects the devices of %s', (_, { editor, saved }) => {
    expect(open({ editor, saved }).selectedDevices).toEqual([floorLamp, deskLamp]);
  });

  // Automations don't store rooms.
  it('selects a room if all its devices are in the automation', () => {
    const lounge = createRoom('lounge', [deskLamp, floorLamp]);
    const hall = createRoom('hall', [deskLamp, vacuum]);
    const emptyRoom = createRoom('empty room', []);

    const opened = open({ editor: ACTION, saved: { action: lamps } }, [lounge, hall, emptyRoom]);

    expect(opened.selectedRooms).toEqual([lounge]);
  });

  it('lists a removed device separately from the selected devices', () => {
    const removedLamp = createWhiteLamp('removed lamp');
    const action = { entityInfo: [deskLamp, removedLamp] };

    expect(open({ editor: ACTION, saved: { action } })).toEqual({
      ...nothing,
      selectedDevices: [deskLamp],
      unknownDevices: [removedLamp],
    });
  });
});

/*
 * Checks how the ticks of devices, rooms and groups follow from each other, and which rows are
 * disabled. The toggle functions take a choice and return a new one, so the tests share constant
 * records and can pass one result on as the next input. The ticks are tested in a small home whose
 * room and group overlap, the disabled rows with rules and ticked devices alone.
 */
import { describe, expect, it } from 'vitest';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { createRoom, createVacuum, createWhiteLamp } from '#/devices/testing/records';
import {
  areAllChosen,
  type ChoiceRules,
  type DeviceChoice,
  type Home,
  isDeviceDisabled,
  isRoomOrGroupDisabled,
  toggleAll,
  toggleDevice,
  toggleRoomOrGroup,
} from './deviceChoice';

// In a picker, users tick devices, for example for a routine. The rows of rooms and groups tick all their devices at once.
// A row is disabled if its devices can't be chosen.

const ceilingLamp = createWhiteLamp('ceiling lamp');
const tableLamp = createWhiteLamp('table lamp');
const sofaLamp = createWhiteLamp('sofa lamp');
const vacuum = createVacuum('vacuum');

const kitchen = createRoom('kitchen', [ceilingLamp, tableLamp]);
/**
 * Shares the table lamp with the kitchen, so that a change to one of the two can affect the other.
 */
const eveningLight: DeviceGroup = { id: 'evening', name: '', type: 'group', devices: [tableLamp, sofaLamp] };

/**
 * The vacuum is left out. It only appears in the tests about kinds of devices, which need no home.
 */
const home: Home = {
  devices: [ceilingLamp, tableLamp, sofaLamp],
  rooms: [kitchen],
  groups: [eveningLight],
};
const nothing: DeviceChoice = { devices: [], rooms: [], groups: [] };

describe('a room with two lamps', () => {
  const onlyTable = { ...nothing, devices: [tableLamp] };
  // `toEqual` compares the order of devices too. A room adds its devices in the order of the home:
  // first the ceiling lamp, then the table lamp.
  const wholeKitchen = { ...nothing, devices: [ceilingLamp, tableLamp], rooms: [kitchen] };

  it('isn’t ticked while only one lamp is ticked', () => {
    expect(toggleDevice(nothing, tableLamp, home)).toEqual(onlyTable);
  });

  it('is ticked together with its second lamp', () => {
    // A single device is appended at the end, so the table lamp, ticked first, stays first here.
    const inOrderOfTicks = [tableLamp, ceilingLamp];
    const choice = toggleDevice(onlyTable, ceilingLamp, home);
    expect(choice).toEqual({ ...nothing, devices: inOrderOfTicks, rooms: [kitchen] });
  });

  it('ticks both lamps', () => {
    expect(toggleRoomOrGroup(nothing, kitchen, home)).toEqual(wholeKitchen);
  });

  it('is unticked together with one of its lamps', () => {
    // Without the ceiling lamp, only the table lamp is left. The rooms are then worked out again,
    // and the kitchen drops out because it needs both lamps.
    expect(toggleDevice(wholeKitchen, ceilingLamp, home)).toEqual(onlyTable);
  });
});

it('an empty room is never ticked', () => {
  const emptyRoom = createRoom('empty room', []);

  // `every` is true for an empty list. Without the check of the length, a room without devices
  // would be ticked along with any device.
  const choice = toggleDevice(nothing, tableLamp, { ...home, rooms: [emptyRoom] });

  expect(choice).toEqual({ ...nothing, devices: [tableLamp] });
});

describe('a room and a group that share the table lamp', () => {
  const both = { devices: [ceilingLamp, tableLamp, sofaLamp], rooms: [kitchen], groups: [eveningLight] };

  it('can both be ticked', () => {
    const withKitchen = toggleRoomOrGroup(nothing, kitchen, home);
    // The kitchen has already ticked the table lamp, so the group adds only the sofa lamp, and no
    // device is in the list twice.
    expect(toggleRoomOrGroup(withKitchen, eveningLight, home)).toEqual(both);
  });

  it('are both unticked with the room', () => {
    // The kitchen takes the ceiling lamp and the table lamp with it. The group loses the table
    // lamp and is no longer complete, but its sofa lamp stays ticked.
    expect(toggleRoomOrGroup(both, kitchen, home)).toEqual({ ...nothing, devices: [sofaLamp] });
  });

  it('are both unticked with the group', () => {
    expect(toggleRoomOrGroup(both, eveningLight, home)).toEqual({ ...nothing, devices: [ceilingLamp] });
  });
});

describe('"all devices"', () => {
  // Other tasks can still have a device that was removed from the home.
  const rules = { alreadyTaskedDevices: ['ceiling lamp', 'removed device'] };
  // The kitchen isn't ticked, because its ceiling lamp is used in another task. The group has both
  // of its lamps and is ticked.
  const allExceptCeiling = { ...nothing, devices: [tableLamp, sofaLamp], groups: [eveningLight] };

  it('ticks all devices that aren’t used in another task', () => {
    expect(toggleAll(nothing, home, rules)).toEqual(allExceptCeiling);
  });

  it('is ticked while all devices that aren’t used in another task are ticked', () => {
    // The ceiling lamp isn't selectable and so doesn't count: two ticked lamps of three are enough
    // here.
    expect(areAllChosen(allExceptCeiling, home, rules)).toBe(true);
  });

  it('unticks all devices if it is already ticked', () => {
    expect(toggleAll(allExceptCeiling, home, rules)).toEqual(nothing);
  });
});

// Lamps have a limited number of slots for routines.
describe('a lamp without a free slot for routines', () => {
  // Only a count of exactly 0 means that the lamp is full. A record without a count passes as
  // having a free slot.
  const fullLamp = createWhiteLamp('full lamp', { openSlotCount: 0 });

  it.each([
    ['can’t be added to a routine', { rules: routineOf(tableLamp), disabled: true }],
    ['can be added again to a routine that already has it', { rules: routineOf(fullLamp), disabled: false }],
    ['can be selected for anything except routines', { rules: {}, disabled: false }],
  ])('%s', (_, { rules, disabled }) => {
    expect(isDeviceDisabled(nothing, fullLamp, rules)).toBe(disabled);
  });

  it('is skipped by "all devices", even if the edited routine already has it', () => {
    // "All devices" looks only at the free slots, not at `selectedDevices`, unlike the row of a
    // single device. The full lamp therefore has to be ticked by itself.
    const all = toggleAll(nothing, { ...home, devices: [fullLamp, sofaLamp] }, routineOf(fullLamp));
    expect(all.devices).toEqual([sofaLamp]);
  });
});

it('a lamp with a free slot can be added to a routine', () => {
  const lamp = createWhiteLamp('lamp with a free slot', { openSlotCount: 1 });
  expect(isDeviceDisabled(nothing, lamp, routineOf(tableLamp))).toBe(false);
});

describe('if all devices have to be of one kind,', () => {
  const oneKind = { multipleTypeOfDeviceSelectionDisabled: true };
  const onlyVacuum = { ...nothing, devices: [vacuum] };
  const wholeRoom = [tableLamp, vacuum]; // A room ticks all its devices, whatever their kind.

  it.each([
    ['a lamp can be added to a lamp', { ticked: [tableLamp], device: sofaLamp, disabled: false }],
    ['a vacuum can’t be added to a lamp', { ticked: [tableLamp], device: vacuum, disabled: true }],
    ['a lamp can’t be added to a lamp and a vacuum', { ticked: wholeRoom, device: sofaLamp, disabled: true }],
    ['a vacuum ticked with a lamp can be unticked', { ticked: wholeRoom, device: vacuum, disabled: false }],
  ])('%s', (_, { ticked, device, disabled }) => {
    // A ticked device is never blocked by its kind, so a mixed choice can be undone. For any other
    // device, one ticked device of another kind is enough: the vacuum blocks the sofa lamp,
    // although a lamp is ticked too.
    expect(isDeviceDisabled({ ...nothing, devices: ticked }, device, oneKind)).toBe(disabled);
  });

  it('a group of lamps can’t be added to a vacuum', () => {
    // Only the first device of a group is compared with the ticked ones, here the table lamp with
    // the vacuum.
    expect(isRoomOrGroupDisabled(onlyVacuum, eveningLight, oneKind)).toBe(true);
  });

  it('a room can always be added, because rooms can have devices of all kinds', () => {
    const room = createRoom('room', [tableLamp, vacuum]);
    expect(isRoomOrGroupDisabled(onlyVacuum, room, oneKind)).toBe(false);
  });
});

/** Returns the rules for selecting the devices of a routine that one lamp already has. */
function routineOf(lamp: DeviceRecord): ChoiceRules {
  return { mainRoute: 'routine', selectedDevices: [lamp] };
}

import { describe, expect, it } from 'vitest';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
import { createVacuum, createWhiteLamp } from '#/devices/testing/deviceRecords';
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

const ceiling = createWhiteLamp('ceiling');
const table = createWhiteLamp('table');
const sofa = createWhiteLamp('sofa');
const vacuum = createVacuum('vacuum');

const kitchen: Room = { id: 'kitchen', name: '', icon: '', type: 'room', devices: [ceiling, table] };
const eveningLight: DeviceGroup = { id: 'evening', name: '', type: 'group', devices: [table, sofa] };

const home: Home = {
  devices: [ceiling, table, sofa],
  rooms: [kitchen],
  groups: [eveningLight],
};
const nothing: DeviceChoice = { devices: [], rooms: [], groups: [] };

// Lamps have a limited number of slots for routines.
const lampWithFreeSlot = createWhiteLamp('lamp with a free slot', { openSlotCount: 1 });
const fullLamp = createWhiteLamp('full lamp', { openSlotCount: 0 });
const routineOf = (lamp: DeviceRecord) => ({ mainRoute: 'routine', selectedDevices: [lamp] });

describe('a room with two lamps', () => {
  const onlyTable = { devices: [table], rooms: [], groups: [] };
  const wholeKitchen = { devices: [ceiling, table], rooms: [kitchen], groups: [] };

  it('isn’t ticked while only one lamp is ticked', () => {
    expect(toggleDevice(nothing, table, home)).toEqual(onlyTable);
  });

  it('is ticked together with its second lamp', () => {
    const inOrderOfTicks = [table, ceiling];
    const choice = toggleDevice(onlyTable, ceiling, home);
    expect(choice).toEqual({ devices: inOrderOfTicks, rooms: [kitchen], groups: [] });
  });

  it('ticks both lamps', () => {
    expect(toggleRoomOrGroup(nothing, kitchen, home)).toEqual(wholeKitchen);
  });

  it('is unticked together with one of its lamps', () => {
    expect(toggleDevice(wholeKitchen, ceiling, home)).toEqual(onlyTable);
  });
});

it('an empty room is never ticked', () => {
  const emptyRoom: Room = { ...kitchen, id: 'empty room', devices: [] };

  const choice = toggleDevice(nothing, table, { ...home, rooms: [emptyRoom] });

  expect(choice).toEqual({ devices: [table], rooms: [], groups: [] });
});

describe('a room and a group that share the table lamp', () => {
  const both = { devices: [ceiling, table, sofa], rooms: [kitchen], groups: [eveningLight] };

  it('can both be ticked', () => {
    const withKitchen = toggleRoomOrGroup(nothing, kitchen, home);
    expect(toggleRoomOrGroup(withKitchen, eveningLight, home)).toEqual(both);
  });

  it('are both unticked with the room', () => {
    expect(toggleRoomOrGroup(both, kitchen, home)).toEqual({ devices: [sofa], rooms: [], groups: [] });
  });

  it('are both unticked with the group', () => {
    const onlyCeiling = { devices: [ceiling], rooms: [], groups: [] };
    expect(toggleRoomOrGroup(both, eveningLight, home)).toEqual(onlyCeiling);
  });
});

describe('"all devices"', () => {
  // Other tasks can still have a device that was removed from the home.
  const rules = { alreadyTaskedDevices: ['ceiling', 'removed device'] };
  const allExceptCeiling = { devices: [table, sofa], rooms: [], groups: [eveningLight] };

  it('ticks all devices that aren’t used in another task', () => {
    expect(toggleAll(nothing, home, rules)).toEqual(allExceptCeiling);
  });

  it('is then ticked, and unticks them', () => {
    expect(areAllChosen(allExceptCeiling, home, rules)).toBe(true);
    expect(toggleAll(allExceptCeiling, home, rules)).toEqual(nothing);
  });

  it('skips a lamp without a free slot for routines, even if the edited routine already has it', () => {
    const homeWithFullLamp = { ...home, devices: [fullLamp, sofa] };

    const all = toggleAll(nothing, homeWithFullLamp, routineOf(fullLamp));

    expect(all.devices).toEqual([sofa]);
  });
});

const sameKind = { multipleTypeOfDeviceSelectionDisabled: true };

describe('a device', () => {
  interface Row {
    device: DeviceRecord;
    /** The devices that are already ticked. None by default. */
    ticked?: DeviceRecord[];
    rules: ChoiceRules;
    isDisabled: boolean;
  }

  it.each<[string, Row]>([
    [
      'with a free slot can be added to a routine',
      { device: lampWithFreeSlot, rules: routineOf(table), isDisabled: false },
    ],
    [
      'without a free slot can’t be added to a routine',
      { device: fullLamp, rules: routineOf(table), isDisabled: true },
    ],
    [
      'without a free slot can be ticked again if the routine already has it',
      { device: fullLamp, rules: routineOf(fullLamp), isDisabled: false },
    ],
    [
      'without a free slot can be selected for anything except routines',
      { device: fullLamp, rules: {}, isDisabled: false },
    ],
    [
      'can be added to another one of its kind',
      { device: sofa, ticked: [table], rules: sameKind, isDisabled: false },
    ],
    [
      'can’t be added to one of another kind if all have to be of one kind',
      { device: vacuum, ticked: [table], rules: sameKind, isDisabled: true },
    ],
    // A room can add devices of several kinds.
    [
      'can be removed if a room has added it to a vacuum',
      { device: table, ticked: [table, vacuum], rules: sameKind, isDisabled: false },
    ],
    [
      'can be removed if a room has added it to a lamp',
      { device: vacuum, ticked: [table, vacuum], rules: sameKind, isDisabled: false },
    ],
    [
      'can’t be added if a room has already added two kinds',
      { device: sofa, ticked: [table, vacuum], rules: sameKind, isDisabled: true },
    ],
  ])('%s', (_, { device, ticked = [], rules, isDisabled }) => {
    expect(isDeviceDisabled({ ...nothing, devices: ticked }, device, rules)).toBe(isDisabled);
  });
});

describe('if all devices have to be of one kind', () => {
  const onlyVacuum = { ...nothing, devices: [vacuum] };

  it('a group of lamps can’t be added to a vacuum', () => {
    expect(isRoomOrGroupDisabled(onlyVacuum, eveningLight, sameKind)).toBe(true);
  });

  it('a room can be added to anything, because it may have devices of all kinds', () => {
    const room = { ...kitchen, devices: [table, vacuum] };
    expect(isRoomOrGroupDisabled(onlyVacuum, room, sameKind)).toBe(false);
  });
});

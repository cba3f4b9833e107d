import { describe, expect, it } from 'vitest';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { Room } from '#/devices/roomsSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import {
  areAllChosen,
  type DeviceChoice,
  type Home,
  toggleAll,
  toggleDevice,
  toggleRoomOrGroup,
} from './deviceChoice';

const ceiling = createWhiteLamp('ceiling');
const table = createWhiteLamp('table');
const sofa = createWhiteLamp('sofa');

const kitchen: Room = { id: 'kitchen', name: '', icon: '', type: 'room', devices: [ceiling, table] };
const emptyRoom: Room = { id: 'empty room', name: '', icon: '', type: 'room', devices: [] };
const eveningLight: DeviceGroup = { id: 'evening', name: '', type: 'group', devices: [table, sofa] };

const home: Home = {
  devices: [ceiling, table, sofa],
  rooms: [kitchen, emptyRoom],
  groups: [eveningLight],
};
const nothing: DeviceChoice = { devices: [], rooms: [], groups: [] };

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
    const fullLamp = createWhiteLamp('full lamp', { openSlotCount: 0 });
    const homeWithFullLamp = { ...home, devices: [fullLamp, sofa] };
    const routineWithFullLamp = { mainRoute: 'routine', selectedDevices: [fullLamp] };

    const all = toggleAll(nothing, homeWithFullLamp, routineWithFullLamp);

    expect(all.devices).toEqual([sofa]);
  });
});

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
const floor = createWhiteLamp('floor');
const vacuum = createVacuum('vacuum');

const kitchen = createRoom('kitchen', ceiling, table);
const livingRoom = createRoom('living room', sofa, vacuum);
const eveningLight = createGroup('evening light', table, sofa, floor);

const home: Home = {
  devices: [ceiling, table, sofa, floor, vacuum],
  rooms: [kitchen, livingRoom, createRoom('empty room')],
  groups: [eveningLight],
};
const nothing: DeviceChoice = { devices: [], rooms: [], groups: [] };

describe('the kitchen, with a ceiling and a table lamp,', () => {
  it('is ticked as soon as both lamps are ticked', () => {
    const withTable = toggleDevice(nothing, table, home);
    expect(namesIn(withTable)).toEqual({ devices: ['table'], rooms: [], groups: [] });

    const withBoth = toggleDevice(withTable, ceiling, home);
    expect(namesIn(withBoth)).toEqual({ devices: ['table', 'ceiling'], rooms: ['kitchen'], groups: [] });
  });

  it('is unticked when one of its lamps is unticked', () => {
    const withKitchen = toggleRoomOrGroup(nothing, kitchen, home); // ceiling, table

    const withoutTable = toggleDevice(withKitchen, table, home);
    expect(namesIn(withoutTable)).toEqual({ devices: ['ceiling'], rooms: [], groups: [] });
  });
});

describe('a room and a group that share the table lamp', () => {
  const both = toggleRoomOrGroup(toggleRoomOrGroup(nothing, kitchen, home), eveningLight, home);

  it('can both be ticked', () => {
    expect(namesIn(both)).toEqual({
      devices: ['ceiling', 'table', 'sofa', 'floor'],
      rooms: ['kitchen'],
      groups: ['evening light'],
    });
  });

  it('are unticked together', () => {
    const withoutKitchen = toggleRoomOrGroup(both, kitchen, home);
    expect(namesIn(withoutKitchen)).toEqual({ devices: ['sofa', 'floor'], rooms: [], groups: [] });

    const withoutEveningLight = toggleRoomOrGroup(both, eveningLight, home);
    expect(namesIn(withoutEveningLight)).toEqual({ devices: ['ceiling'], rooms: [], groups: [] });
  });
});

describe('"all devices"', () => {
  it('ticks and unticks only devices that aren’t used in another task', () => {
    // Other tasks can still have a device that was removed from the home.
    const rules: ChoiceRules = { alreadyTaskedDevices: ['ceiling', 'vacuum', 'removed device'] };

    const all = toggleAll(nothing, home, rules);
    expect(namesIn(all)).toEqual({
      devices: ['table', 'sofa', 'floor'],
      rooms: [], // the kitchen lacks its ceiling lamp, and the living room its vacuum
      groups: ['evening light'],
    });
    expect(areAllChosen(all, home, rules)).toBe(true);

    expect(toggleAll(all, home, rules)).toEqual(nothing);
  });

  it('ticks only devices with a free slot, even if the routine had a device without one before', () => {
    const fullLamp = createWhiteLamp('full lamp', { openSlotCount: 0 });
    const rules = rulesOfRoutineWith(fullLamp);

    const all = toggleAll(nothing, { ...home, devices: [fullLamp, sofa] }, rules);
    expect(namesIn(all)).toMatchObject({ devices: ['sofa'] });
  });
});

describe('a device without a free slot', () => {
  const fullLamp = createWhiteLamp('full lamp', { openSlotCount: 0 });

  it('can’t be added to a routine', () => {
    const rules = rulesOfRoutineWith(sofa);
    expect(isDeviceDisabled(nothing, fullLamp, rules)).toBe(true);
  });

  it('can be ticked again in a routine to which it belonged before', () => {
    const rules = rulesOfRoutineWith(fullLamp);
    expect(isDeviceDisabled(nothing, fullLamp, rules)).toBe(false);
  });

  it('can be selected for anything but a routine', () => {
    expect(isDeviceDisabled(nothing, fullLamp, {})).toBe(false);
  });
});

describe('if all devices have to be of one kind', () => {
  const rules: ChoiceRules = { multipleTypeOfDeviceSelectionDisabled: true };

  it('only devices of the same kind can be added', () => {
    const withLamp = toggleDevice(nothing, ceiling, home);

    expect(isDeviceDisabled(withLamp, table, rules)).toBe(false);
    expect(isDeviceDisabled(withLamp, vacuum, rules)).toBe(true);
  });

  it('groups of another kind can’t be added, but rooms can, since they may have devices of both kinds', () => {
    const withVacuum = toggleDevice(nothing, vacuum, home);

    expect(isRoomOrGroupDisabled(withVacuum, eveningLight, rules)).toBe(true);
    expect(isRoomOrGroupDisabled(withVacuum, livingRoom, rules)).toBe(false);
  });

  it('each device that was added with a mixed room can be removed', () => {
    const withLampAndVacuum = toggleRoomOrGroup(nothing, livingRoom, home); // sofa, vacuum

    expect(isDeviceDisabled(withLampAndVacuum, sofa, rules)).toBe(false);
    expect(isDeviceDisabled(withLampAndVacuum, vacuum, rules)).toBe(false);
    expect(isDeviceDisabled(withLampAndVacuum, table, rules)).toBe(true);
  });
});

/** The rules for editing a routine that already has this device. */
function rulesOfRoutineWith(device: DeviceRecord): ChoiceRules {
  return { mainRoute: 'routine', selectedDevices: [device] };
}

function createRoom(name: string, ...devices: DeviceRecord[]): Room {
  return { id: name, name, icon: '', type: 'room', devices };
}

function createGroup(name: string, ...devices: DeviceRecord[]): DeviceGroup {
  return { id: name, name, type: 'group', devices };
}

function namesIn({ devices, rooms, groups }: DeviceChoice) {
  return {
    devices: devices.map(({ localDeviceId }) => localDeviceId),
    rooms: rooms.map(({ name }) => name),
    groups: groups.map(({ name }) => name),
  };
}

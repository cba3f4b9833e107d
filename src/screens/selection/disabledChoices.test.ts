/*
 * Checks when the row of a device, room or group is disabled, for two rules: free slots in
 * routines, and devices of one kind. Each test builds a choice from ticked devices and asks
 * whether one more row is disabled. No home is needed, because these functions only read the
 * choice, the row and the rules.
 */
import { describe, expect, it } from 'vitest';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
import { createVacuum, createWhiteLamp } from '#/devices/testing/deviceRecords';
import { type DeviceChoice, isDeviceDisabled, isRoomOrGroupDisabled } from './deviceChoice';

/**
 * Rooms and groups stay empty even if their devices are ticked. They only matter for a room or
 * group that is itself already ticked.
 */
const ticked = (...devices: DeviceRecord[]): DeviceChoice => ({ devices, rooms: [], groups: [] });

const lamp = createWhiteLamp('lamp');
const otherLamp = createWhiteLamp('other lamp');
const vacuum = createVacuum('vacuum');

// Lamps have a limited number of slots for routines.
const lampWithFreeSlot = createWhiteLamp('lamp with a free slot', { openSlotCount: 1 });
const fullLamp = createWhiteLamp('full lamp', { openSlotCount: 0 });

describe('when the user edits a routine', () => {
  // Nothing is ticked and no other rule is set, so the result depends on the slots alone.
  function canTick(device: DeviceRecord, { inRoutineOf }: { inRoutineOf: DeviceRecord }) {
    const rules = { mainRoute: 'routine', selectedDevices: [inRoutineOf] };
    return !isDeviceDisabled(ticked(), device, rules);
  }

  it('a lamp with a free slot can be added', () => {
    expect(canTick(lampWithFreeSlot, { inRoutineOf: otherLamp })).toBe(true);
  });

  it('a lamp without a free slot can’t be added', () => {
    expect(canTick(fullLamp, { inRoutineOf: otherLamp })).toBe(false);
  });

  it('a lamp without a free slot can be ticked again if the routine already has it', () => {
    // The lamp is unticked and has 0 free slots, but it is among `selectedDevices` and so keeps
    // the slot it has.
    expect(canTick(fullLamp, { inRoutineOf: fullLamp })).toBe(true);
  });
});

it('a lamp without a free slot for routines can be selected for anything else', () => {
  // Without a `mainRoute`, the number of slots isn't looked at.
  const noRoutine = {};
  expect(isDeviceDisabled(ticked(), fullLamp, noRoutine)).toBe(false);
});

describe('if all devices have to be of one kind', () => {
  const rules = { multipleTypeOfDeviceSelectionDisabled: true };

  it('a lamp can be added to a lamp', () => {
    expect(isDeviceDisabled(ticked(lamp), otherLamp, rules)).toBe(false);
  });

  it('a vacuum can’t be added to a lamp', () => {
    expect(isDeviceDisabled(ticked(lamp), vacuum, rules)).toBe(true);
  });

  it('a group of lamps can’t be added to a vacuum', () => {
    const group: DeviceGroup = { id: 'group', name: '', type: 'group', devices: [lamp] };
    expect(isRoomOrGroupDisabled(ticked(vacuum), group, rules)).toBe(true);
  });

  it('a room can be added to anything, because it may have devices of all kinds', () => {
    // Holds a lamp, which differs from the ticked vacuum. The type `room` alone decides, before
    // kinds are compared.
    const room: Room = { id: 'room', name: '', icon: '', type: 'room', devices: [lamp, vacuum] };
    expect(isRoomOrGroupDisabled(ticked(vacuum), room, rules)).toBe(false);
  });

  describe('but a room has added a lamp and a vacuum,', () => {
    // A room can bring about such a mix, since it ticks its devices whatever their kind.
    const mixed = ticked(lamp, vacuum);

    it('both can be removed', () => {
      expect(isDeviceDisabled(mixed, lamp, rules)).toBe(false);
      expect(isDeviceDisabled(mixed, vacuum, rules)).toBe(false);
    });

    it('no other lamp can be added', () => {
      // The ticked vacuum is of another kind, and that is enough to block the lamp.
      expect(isDeviceDisabled(mixed, otherLamp, rules)).toBe(true);
    });
  });
});

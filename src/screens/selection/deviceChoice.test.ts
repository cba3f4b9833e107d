import { describe, expect, test } from 'vitest';
import { ProductIds } from '#/core/productIds';
import type { DeviceGroup } from '#/devices/deviceGroupsSlice';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Room } from '#/devices/roomsSlice';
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

const device = (localDeviceId: string, fields: Partial<DeviceRecord> = {}): DeviceRecord => ({
  localDeviceId,
  productId: ProductIds.E27,
  ...fields,
});
const [ceiling, table, sofa, floor] = ['ceiling', 'table', 'sofa', 'floor'].map((id) => device(id)) as [
  DeviceRecord,
  DeviceRecord,
  DeviceRecord,
  DeviceRecord,
];
const vacuum = device('vacuum', { productId: ProductIds.ZR2 });
const room = (id: string, ...devices: DeviceRecord[]): Room => ({
  id,
  name: id,
  icon: '',
  type: 'room',
  devices,
});
const group = (id: string, ...devices: DeviceRecord[]): DeviceGroup => ({
  id,
  name: id,
  type: 'group',
  devices,
});

const kitchen = room('kitchen', ceiling, table);
const living = room('living', sofa, vacuum);
const evening = group('evening', table, sofa, floor);
const home: Home = {
  devices: [ceiling, table, sofa, floor, vacuum],
  rooms: [kitchen, living, room('empty')],
  groups: [evening],
};
const nothing: DeviceChoice = { devices: [], rooms: [], groups: [] };
const idsOf = ({ devices, rooms, groups }: DeviceChoice) => [
  devices.map(({ localDeviceId }) => localDeviceId).join(' '),
  [...rooms, ...groups].map(({ id }) => id).join(' '),
];

describe('rooms and groups', () => {
  test('are ticked while all their devices are ticked', () => {
    let choice = toggleDevice(toggleDevice(nothing, table, home), ceiling, home);
    expect(idsOf(choice)).toEqual(['table ceiling', 'kitchen']);
    choice = toggleDevice(choice, table, home);
    expect(idsOf(choice)).toEqual(['ceiling', '']);
  });

  test('are unticked together with others that share their devices', () => {
    const both = toggleRoomOrGroup(toggleRoomOrGroup(nothing, kitchen, home), evening, home);
    expect(idsOf(both)).toEqual(['ceiling table sofa floor', 'kitchen evening']);
    expect(idsOf(toggleRoomOrGroup(both, kitchen, home))).toEqual(['sofa floor', '']);
    expect(idsOf(toggleRoomOrGroup(both, evening, home))).toEqual(['ceiling', '']);
  });
});

test('"all devices" selects only the devices that can be selected', () => {
  const rules: ChoiceRules = { alreadyTaskedDevices: ['ceiling', 'vacuum', 'long gone'] };
  const all = toggleAll(nothing, home, rules);
  expect(idsOf(all)).toEqual(['table sofa floor', 'evening']);
  expect(areAllChosen(all, home, rules)).toBe(true);
  expect(idsOf(toggleAll(all, home, rules))).toEqual(['', '']);
});

test('a device without a free slot can be selected if it already has one', () => {
  const full = device('full', { openSlotCount: 0 });
  const rules: ChoiceRules = { mainRoute: 'routine', selectedDevices: [full] };
  const other = device('other', { openSlotCount: 0 });
  const isDisabled = (of: DeviceRecord, by: ChoiceRules) => isDeviceDisabled(nothing, of, by);
  expect([full, other].map((each) => isDisabled(each, rules))).toEqual([false, true]);
  expect(isDisabled(other, {})).toBe(false);
  expect(idsOf(toggleAll(nothing, { ...home, devices: [full, sofa] }, rules))[0]).toBe('sofa');
});

test('only devices of one kind can be added, but all that a room has added can be removed', () => {
  const rules: ChoiceRules = { multipleTypeOfDeviceSelectionDisabled: true };
  const lamp = toggleDevice(nothing, ceiling, home);
  expect([table, vacuum].map((each) => isDeviceDisabled(lamp, each, rules))).toEqual([false, true]);
  const cleaning = toggleDevice(nothing, vacuum, home);
  expect([evening, living].map((entity) => isRoomOrGroupDisabled(cleaning, entity, rules))).toEqual([
    true,
    false,
  ]);
  const mixed = toggleRoomOrGroup(nothing, living, home);
  expect([sofa, vacuum, table].map((each) => isDeviceDisabled(mixed, each, rules))).toEqual([
    false,
    false,
    true,
  ]);
});

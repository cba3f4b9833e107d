import { beforeEach, describe, expect, it, vi } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceGroupActions, deviceGroupsSlice, getDeviceGroupById } from './deviceGroupsSlice';
import {
  type DeviceRecord,
  deviceActions,
  devicesSlice,
  getAllDevices,
  getDeviceById,
  getDeviceList,
  getDeviceState,
  getDevicesByIdList,
  getRESTCapabilityDevices,
  isAnyDeviceUpdating,
  isDevice,
} from './devicesSlice';
import {
  getAllDevicesInRooms,
  getRoomById,
  getRoomForDevice,
  type Room,
  roomActions,
  roomsSlice,
} from './roomsSlice';
import { getTimers, type Timer, timerActions, timersSlice } from './schedules/timersSlice';
import { updateExistingDevice } from './updateExistingDevice';

const openStore = () => createTestStore([devicesSlice, roomsSlice, deviceGroupsSlice, timersSlice]);
let store: ReturnType<typeof openStore>;
const read = <T>(selector: (state: ReturnType<typeof store.getState>) => T): T => selector(store.getState());

const record = (localDeviceId: string, fields: Partial<DeviceRecord> = {}): DeviceRecord => ({
  localDeviceId,
  productId: 'lamp',
  onboardingComplete: true,
  ...fields,
});
const ref = (localDeviceId: string) => ({ localDeviceId, productId: 'lamp' });

beforeEach(() => {
  store = openStore();
});

describe('the store of devices', () => {
  it('merges updates one level deep and keeps unknown fields', () => {
    const stored = { ...record('a', { fade: { in: 1, out: 2 }, name: 'Lamp' }), fromANewerApp: true };
    store.dispatch(deviceActions.addDevice(stored));
    vi.setSystemTime(5000);
    store.dispatch(deviceActions.updateDevice({ localDeviceId: 'a', fade: { in: 3, out: 0 }, updatedAt: 1 }));
    vi.useRealTimers();
    expect(read(getDeviceById('a'))).toEqual({ ...stored, fade: { in: 3, out: 0 }, updatedAt: 5000 });
  });

  it('leaves devices known only from an update out of the device list', () => {
    store.dispatch(deviceActions.updateDevice({ localDeviceId: 'constructor', name: 'late' }));
    expect(read(getAllDevices)).toMatchObject([{ localDeviceId: 'constructor', name: 'late' }]);
    expect(read(getDeviceList)).toEqual([]);
    expect(read(getDeviceById('toString'))).toBeUndefined();
  });

  it('does not restore a removed device after a late answer', () => {
    store.dispatch(deviceActions.addDevice(record('a')));
    for (const localDeviceId of ['a', 'gone']) updateExistingDevice({ localDeviceId, openSlotCount: 4 });
    expect(read(getAllDevices)).toMatchObject([{ localDeviceId: 'a', openSlotCount: 4 }]);
  });

  it('selects devices by setup, revision and id', () => {
    const revisions = { a: '1', b: '3', c: '', d: 'x2', e: '2' };
    for (const [id, hardwareRevision] of Object.entries(revisions))
      store.dispatch(deviceActions.addDevice(record(id, { hardwareRevision })));
    store.dispatch(
      deviceActions.addDevice(
        record('new', { hardwareRevision: '3', onboardingComplete: false, updateState: 'INSTALLING' }),
      ),
    );
    expect(read(getRESTCapabilityDevices).map((device) => device.localDeviceId)).toEqual(['b', 'e']);
    expect(read(isAnyDeviceUpdating)).toBe(true);
    expect(read(getDevicesByIdList(['e', 'gone', 'a'])).map((device) => device?.localDeviceId)).toEqual([
      'e',
      undefined,
      'a',
    ]);
  });

  it.each([
    ['a stored value', 7, 7],
    ['the default for a stored zero', 0, 'default'],
    ['the default if nothing is stored', undefined, 'default'],
  ])('returns %s', (_case, state, expected) => {
    store.dispatch(deviceActions.addDevice(record('a')));
    store.dispatch(deviceActions.setDeviceState({ localDeviceId: 'a', key: 'slot', state }));
    expect(read(getDeviceState<unknown>('a', 'slot', 'default'))).toBe(expected);
    expect(read(getDeviceState<unknown>('gone', 'slot', 'default'))).toBeNull();
  });

  it('distinguishes devices from rooms', () => {
    expect(isDevice(record('a'))).toBe(true);
    expect(isDevice(record(''))).toBe(false);
    expect(isDevice({ id: 'a', name: 'Kitchen' })).toBe(false);
  });
});

describe('the store of rooms and groups', () => {
  const room = (id: string, ...devices: string[]): Room => ({
    id,
    name: id,
    icon: 'room_default',
    type: 'room',
    devices: devices.map(ref),
    temp_fade: { in: 1, out: 1 },
  });

  it('moves a device to the end if it is added again, with its new ids', () => {
    store.dispatch(roomActions.setRooms([room('kitchen', 'a', 'b'), room('bath', 'a')]));
    const device = { ...record('a', { cloudDeviceId: 'cloud-a' }), aesKey: 'secret' };
    store.dispatch(roomActions.addDeviceToRoom({ id: 'kitchen', device }));
    expect(read(getRoomById('kitchen'))?.devices).toEqual([
      ref('b'),
      { ...ref('a'), cloudDeviceId: 'cloud-a' },
    ]);
    expect(read(getRoomById('bath'))?.devices).toEqual([ref('a')]);
    expect(getAllDevicesInRooms(store.getState().rooms.list)).toEqual(['b', 'a']);
  });

  it('removes a device from all rooms, unless it was removed without sync', () => {
    store.dispatch(roomActions.setRooms([room('kitchen', 'a'), room('bath', 'b')]));
    const bath = read(getRoomById('bath'));
    store.dispatch(deviceActions.removeDeviceWithoutSync(ref('a')));
    expect(read(getRoomForDevice('a'))?.id).toBe('kitchen');
    store.dispatch(deviceActions.removeDevice(ref('a')));
    expect(read(getRoomById('kitchen'))?.devices).toEqual([]);
    expect(read(getRoomById('bath'))).toBe(bath);
  });

  it('merges updates of a room, but replaces a group', () => {
    const group = { id: 'g', name: 'All', type: 'group', devices: [ref('a')] } as const;
    store.dispatch(roomActions.addRoom(room('kitchen', 'a')));
    store.dispatch(
      deviceGroupActions.addDeviceGroup({ ...group, devices: [], temp_fade: { in: 1, out: 1 } }),
    );
    store.dispatch(roomActions.updateRoom({ id: 'kitchen', name: 'Cooking' }));
    store.dispatch(deviceGroupActions.updateDeviceGroup({ ...group, devices: [...group.devices] }));
    expect(read(getRoomById('kitchen'))).toEqual({ ...room('kitchen', 'a'), name: 'Cooking' });
    expect(read(getDeviceGroupById('g'))).toEqual(group);
  });
});

it('replaces whole timers and sorts them by id', () => {
  const timer = (id: number): Timer => ({ id, name: '', duration: 1000, tasks: [], savedDevices: ['a'] });
  for (const id of [50, 1, 99]) store.dispatch(timerActions.addTimer(timer(id)));
  const { savedDevices: _, ...stopped } = timer(1);
  store.dispatch(timerActions.updateTimer(stopped));
  store.dispatch(timerActions.deleteTimer(99));
  expect(read(getTimers)).toEqual([stopped, timer(50)]);
});

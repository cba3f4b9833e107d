import { beforeEach, describe, expect, it } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceGroupActions, deviceGroupsSlice, getDeviceGroupById } from './deviceGroupsSlice';
import { deviceActions, devicesSlice } from './devicesSlice';
import {
  getAllDevicesInRooms,
  getRoomById,
  getRoomForDevice,
  type Room,
  roomActions,
  roomsSlice,
} from './roomsSlice';
import { createWhiteLamp } from './testing/deviceRecords';

const lamp = createWhiteLamp('lamp');
const otherLamp = createWhiteLamp('other lamp');

const openStore = () => createTestStore([devicesSlice, roomsSlice, deviceGroupsSlice]);
let store: ReturnType<typeof openStore>;

beforeEach(() => {
  store = openStore();
});

describe('adding a device to a room that already has it', () => {
  beforeEach(() => {
    store.dispatch(
      roomActions.setRooms([createRoom('kitchen', [lamp, otherLamp]), createRoom('bath', [lamp])]),
    );
    const registered = { ...lamp, cloudDeviceId: 'id in the cloud', aesKey: 'secret' };
    store.dispatch(roomActions.addDeviceToRoom({ id: 'kitchen', device: registered }));
  });

  it('moves the device to the end, with its new ids but without other fields', () => {
    const lampWithNewId = { ...lamp, cloudDeviceId: 'id in the cloud' };
    expect(findRoom('kitchen')?.devices).toEqual([otherLamp, lampWithNewId]);
  });

  it('leaves other rooms alone', () => {
    expect(findRoom('bath')?.devices).toEqual([lamp]);
  });

  it('still lists the device only once among those in rooms', () => {
    expect(getAllDevicesInRooms(store.getState().rooms.list)).toEqual(['other lamp', 'lamp']);
  });
});

describe('removing a device', () => {
  const kitchen = createRoom('kitchen', [lamp]);
  const bath = createRoom('bath', [otherLamp]);

  beforeEach(() => {
    store.dispatch(roomActions.setRooms([kitchen, bath]));
  });

  it('removes it from its room, and doesn’t change other rooms', () => {
    store.dispatch(deviceActions.removeDevice(lamp));

    expect(findRoom('kitchen')?.devices).toEqual([]);
    expect(findRoom('bath')).toBe(bath);
  });

  it('keeps it in its room if that happens without sync', () => {
    store.dispatch(deviceActions.removeDeviceWithoutSync(lamp));

    expect(getRoomForDevice('lamp')(store.getState())?.id).toBe('kitchen');
  });
});

it('merges an update into a room', () => {
  const kitchen = createRoom('kitchen', [lamp]);
  store.dispatch(roomActions.addRoom(kitchen));

  store.dispatch(roomActions.updateRoom({ id: 'kitchen', name: 'Cooking' }));

  expect(findRoom('kitchen')).toEqual({ ...kitchen, name: 'Cooking' });
});

it('replaces a whole group with its update', () => {
  const group = { id: 'all', name: 'All', type: 'group' as const, devices: [] };
  store.dispatch(deviceGroupActions.addDeviceGroup({ ...group, temp_fade: { in: 1, out: 1 } }));

  const update = { ...group, devices: [lamp] };
  store.dispatch(deviceGroupActions.updateDeviceGroup(update));

  expect(getDeviceGroupById('all')(store.getState())).toEqual(update);
});

function createRoom(id: string, devices: Room['devices']): Room {
  return { id, name: id, icon: 'room_default', type: 'room', devices, temp_fade: { in: 1, out: 1 } };
}

function findRoom(id: string) {
  return getRoomById(id)(store.getState());
}

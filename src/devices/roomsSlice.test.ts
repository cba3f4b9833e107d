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

describe('when a lamp that is in the kitchen and in the bath is added to the kitchen again', () => {
  beforeEach(() => {
    const kitchen = createRoom('kitchen', [lamp, otherLamp]);
    const bath = createRoom('bath', [lamp]);
    store.dispatch(roomActions.setRooms([kitchen, bath]));

    const changedLamp = { ...lamp, cloudDeviceId: 'new id', aesKey: 'secret key' };
    store.dispatch(roomActions.addDeviceToRoom({ id: 'kitchen', device: changedLamp }));
  });

  it('the kitchen has the changed lamp at its end, without the secret key', () => {
    expect(findRoom('kitchen')?.devices).toEqual([otherLamp, { ...lamp, cloudDeviceId: 'new id' }]);
  });

  it('the bath stays the same', () => {
    expect(findRoom('bath')?.devices).toEqual([lamp]);
  });

  it('the lamp is listed once among the devices in all rooms', () => {
    expect(getAllDevicesInRooms(store.getState().rooms.list)).toEqual(['other lamp', 'lamp']);
  });
});

describe('a lamp that is removed', () => {
  const kitchen = createRoom('kitchen', [lamp]);
  const bath = createRoom('bath', [otherLamp]);
  beforeEach(() => void store.dispatch(roomActions.setRooms([kitchen, bath])));

  it('disappears from its room, and other rooms stay the same objects', () => {
    store.dispatch(deviceActions.removeDevice(lamp));
    expect(findRoom('kitchen')?.devices).toEqual([]);
    expect(findRoom('bath')).toBe(bath); // so that its components don't render again
  });

  // The app only uses this action for devices whose setup wasn't finished.
  it('stays in its room if it is removed with removeDeviceWithoutSync', () => {
    store.dispatch(deviceActions.removeDeviceWithoutSync(lamp));
    expect(getRoomForDevice('lamp')(store.getState())?.id).toBe('kitchen');
  });
});

it('an update of a room changes only the given fields', () => {
  const kitchen = createRoom('kitchen', [lamp]);
  store.dispatch(roomActions.addRoom(kitchen));

  store.dispatch(roomActions.updateRoom({ id: 'kitchen', name: 'Cooking' }));

  expect(findRoom('kitchen')).toEqual({ ...kitchen, name: 'Cooking' });
});

// The app always passes the whole group.
it('an update of a group replaces the whole group', () => {
  const group = { id: 'all', name: 'All', type: 'group' as const, devices: [lamp] };
  const groupWithFade = { ...group, temp_fade: { in: 1, out: 1 } };
  store.dispatch(deviceGroupActions.addDeviceGroup(groupWithFade));

  store.dispatch(deviceGroupActions.updateDeviceGroup(group));

  expect(getDeviceGroupById('all')(store.getState())).toEqual(group);
});

function createRoom(id: string, devices: Room['devices']): Room {
  return { id, name: id, icon: 'room_default', type: 'room', devices, temp_fade: { in: 1, out: 1 } };
}

function findRoom(id: string) {
  return getRoomById(id)(store.getState());
}

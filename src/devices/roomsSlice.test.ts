import { beforeEach, describe, expect, it } from 'vitest';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { type DeviceRecord, deviceActions, devicesSlice } from './devicesSlice';
import { getAllDevicesInRooms, getRoomById, getRoomForDevice, roomActions, roomsSlice } from './roomsSlice';
import { createRoom, createWhiteLamp } from './testing/records';

const lamp = createWhiteLamp('lamp');
const otherLamp = createWhiteLamp('other lamp');

beforeEach(() => void createTestStore([devicesSlice, roomsSlice]));

describe('a lamp that is added to the kitchen', () => {
  const addedLamp = { ...lamp, cloudDeviceId: 'cloud id' };
  const addToKitchen = (device: DeviceRecord) =>
    dispatch(roomActions.addDeviceToRoom({ id: 'kitchen', device }));

  it('is stored there without its secret key', () => {
    dispatch(roomActions.setRooms([createRoom('kitchen', [otherLamp])]));
    addToKitchen({ ...addedLamp, aesKey: 'secret key' });
    expect(findRoom('kitchen')?.devices).toEqual([otherLamp, addedLamp]);
  });

  it('replaces its earlier entry, and moves to the end', () => {
    const earlierEntry = { ...lamp, cloudDeviceId: 'earlier cloud id' };
    dispatch(roomActions.setRooms([createRoom('kitchen', [earlierEntry, otherLamp])]));
    addToKitchen(addedLamp);
    expect(findRoom('kitchen')?.devices).toEqual([otherLamp, addedLamp]);
  });

  it('doesn’t change other rooms, even if they have the same lamp', () => {
    dispatch(roomActions.setRooms([createRoom('kitchen', []), createRoom('bath', [lamp])]));
    addToKitchen(addedLamp);
    expect(findRoom('bath')?.devices).toEqual([lamp]);
  });
});

it('a lamp in two rooms is listed once among the devices in all rooms', () => {
  const kitchen = createRoom('kitchen', [lamp, otherLamp]);
  const bath = createRoom('bath', [lamp]);
  expect(getAllDevicesInRooms([kitchen, bath])).toEqual(['lamp', 'other lamp']);
});

describe('a lamp in the kitchen', () => {
  const kitchen = createRoom('kitchen', [lamp]);
  const bath = createRoom('bath', [otherLamp]);
  beforeEach(() => void dispatch(roomActions.setRooms([kitchen, bath])));

  it('disappears when the user removes it', () => {
    dispatch(deviceActions.removeDevice(lamp));
    expect(findRoom('kitchen')?.devices).toEqual([]);
  });

  it('doesn’t make other rooms render again when the user removes it', () => {
    dispatch(deviceActions.removeDevice(lamp));
    expect(findRoom('bath')).toBe(bath); // components only render again for a new object
  });

  it('stays in the kitchen when the app forgets it because its setup wasn’t finished', () => {
    dispatch(deviceActions.removeDeviceWithoutSync(lamp));
    expect(getRoomForDevice('lamp')(getState())?.id).toBe('kitchen');
  });
});

it('an update of a room changes only the given fields', () => {
  const kitchen = { ...createRoom('kitchen', [lamp]), temp_fade: { in: 1, out: 1 } };
  dispatch(roomActions.addRoom(kitchen));

  dispatch(roomActions.updateRoom({ id: 'kitchen', name: 'Cooking' }));

  expect(findRoom('kitchen')).toEqual({ ...kitchen, name: 'Cooking' });
});

function findRoom(id: string) {
  return getRoomById(id)(getState());
}

import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { StoreState } from '#/core/store/storeAccess';
import { type DeviceRef, holdsDevice, memberIds, toDeviceRef } from './deviceRef';
import { deviceActions, type FadeSetting } from './devicesSlice';

export interface Room {
  id: string;
  name: string;
  /** The name of the room's icon. */
  icon: string;
  type: 'room';
  devices: DeviceRef[];
  /** The fade chosen for the whole room. */
  temp_fade?: FadeSetting;
}

export interface RoomsState {
  list: Room[];
}

declare module '#/core/store/storeAccess' {
  interface StoreState {
    rooms: RoomsState;
  }
}

const initialState: RoomsState = { list: [] };

const findRoom = (state: RoomsState, id: string) => state.list.find((room) => room.id === id);

const removeMember = (room: Room, localDeviceId: string) => {
  if (holdsDevice(room, localDeviceId))
    room.devices = room.devices.filter((member) => member.localDeviceId !== localDeviceId);
};

const replaceList = (state: RoomsState, { payload }: PayloadAction<Room[]>) => {
  state.list = payload;
};

/** All actions except `resetRooms`, `setRooms` and `setDevicesOfRoom` trigger an upload to the cloud. */
export const roomsSlice = createSlice({
  name: 'rooms',
  initialState,
  reducers: {
    addRoom: (state, { payload }: PayloadAction<Room>) => {
      state.list.push(payload);
    },
    removeRoom: (state, { payload: id }: PayloadAction<string>) => {
      state.list = state.list.filter((room) => room.id !== id);
    },
    /** Merges the fields into the room, one level deep. */
    updateRoom: (state, { payload }: PayloadAction<Partial<Room> & Pick<Room, 'id'>>) => {
      const room = findRoom(state, payload.id);
      if (room) Object.assign(room, payload);
    },
    resetRooms: () => initialState,
    setRooms: replaceList,
    setRoomsWithSync: replaceList,
    /** Doesn't remove the device from other rooms. */
    addDeviceToRoom: (state, { payload }: PayloadAction<{ id: string; device: DeviceRef }>) => {
      const room = findRoom(state, payload.id);
      if (!room) return;
      removeMember(room, payload.device.localDeviceId);
      room.devices.push(toDeviceRef(payload.device));
    },
    removeDeviceFromRoom: (
      state,
      { payload }: PayloadAction<{ id: string; device: Pick<DeviceRef, 'localDeviceId'> }>,
    ) => {
      const room = findRoom(state, payload.id);
      if (room) removeMember(room, payload.device.localDeviceId);
    },
    setDevicesOfRoom: (state, { payload }: PayloadAction<{ id: string; devices: DeviceRef[] }>) => {
      const room = findRoom(state, payload.id);
      if (room) room.devices = payload.devices;
    },
  },
  extraReducers: (builder) =>
    builder.addCase(deviceActions.removeDevice, (state, { payload }) => {
      for (const room of state.list) removeMember(room, payload.localDeviceId);
    }),
});

export const roomActions = roomsSlice.actions;

type WithRooms = Pick<StoreState, 'rooms'>;

export const getRooms = (state: WithRooms): Room[] => state.rooms.list;

export const getRoomById =
  (id: string | undefined) =>
  (state: WithRooms): Room | undefined =>
    state.rooms.list.find((room) => room.id === id);

export const getRoomForDevice =
  (localDeviceId: string) =>
  (state: WithRooms): Room | undefined =>
    state.rooms.list.find((room) => holdsDevice(room, localDeviceId));

export const getAllDevicesInRooms: (rooms: readonly Room[]) => string[] = memberIds;

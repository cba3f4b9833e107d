import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { createListSelector } from '#/core/store/createListSelector';
import type { StoreState } from '#/core/store/storeAccess';
import { type DeviceRef, holdsDevice, memberIds } from './deviceRef';
import type { FadeSetting } from './devicesSlice';

export interface DeviceGroup {
  id: string;
  name: string;
  type: 'group';
  devices: DeviceRef[];
  /** The fade chosen for the whole group. */
  temp_fade?: FadeSetting;
}

export interface DeviceGroupsState {
  list: DeviceGroup[];
}

declare module '#/core/store/storeAccess' {
  interface StoreState {
    deviceGroups: DeviceGroupsState;
  }
}

const initialState: DeviceGroupsState = { list: [] };

const replaceList = (state: DeviceGroupsState, { payload }: PayloadAction<DeviceGroup[]>) => {
  state.list = payload;
};

/** All actions except `resetDeviceGroups` and `setDeviceGroups` trigger an upload to the cloud. */
export const deviceGroupsSlice = createSlice({
  name: 'deviceGroups',
  initialState,
  reducers: {
    addDeviceGroup: (state, { payload }: PayloadAction<DeviceGroup>) => {
      state.list.push(payload);
    },
    removeDeviceGroup: (state, { payload: id }: PayloadAction<string>) => {
      state.list = state.list.filter((group) => group.id !== id);
    },
    /** Replaces the whole group instead of merging the fields. */
    updateDeviceGroup: (state, { payload }: PayloadAction<DeviceGroup>) => {
      const index = state.list.findIndex((group) => group.id === payload.id);
      if (index >= 0) state.list[index] = payload;
    },
    resetDeviceGroups: () => initialState,
    setDeviceGroups: replaceList,
    setDeviceGroupsWithSync: replaceList,
  },
});

export const deviceGroupActions = deviceGroupsSlice.actions;

type WithDeviceGroups = Pick<StoreState, 'deviceGroups'>;

export const getDeviceGroups = (state: WithDeviceGroups): DeviceGroup[] => state.deviceGroups.list;

export const getDeviceGroupById =
  (id: string | undefined) =>
  (state: WithDeviceGroups): DeviceGroup | undefined =>
    state.deviceGroups.list.find((group) => group.id === id);

export const getDeviceGroupsForDeviceId = (localDeviceId: string) =>
  createListSelector([getDeviceGroups], (groups) =>
    groups.filter((group) => holdsDevice(group, localDeviceId)),
  );

export const getAllDevicesInGroups: (groups: readonly DeviceGroup[]) => string[] = memberIds;

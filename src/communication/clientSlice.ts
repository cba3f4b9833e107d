import { createAction, createSelector, createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { StoreState } from '#/core/store/storeAccess';
import { deviceActions } from '#/devices/devicesSlice';

/** The address at which a device was last reached at home. */
export interface ClientEntry {
  localDeviceId: string;
  connectionIP?: string;
}

export type ClientState = Record<string, ClientEntry>;

declare module '#/core/store/storeAccess' {
  interface StoreState {
    client: ClientState;
  }
}

const initialState: ClientState = {};

export const clientSlice = createSlice({
  name: 'client',
  initialState,
  reducers: {
    setClientIP: (state, { payload }: PayloadAction<ClientEntry>) => {
      state[payload.localDeviceId] = payload;
    },
    setMultiClientIP: (state, { payload }: PayloadAction<ClientEntry[]>) => {
      for (const entry of payload) state[entry.localDeviceId] = entry;
    },
    reset: () => initialState,
  },
  extraReducers: (builder) =>
    builder.addCase(deviceActions.removeDevice, (state, { payload }) => {
      delete state[payload.localDeviceId];
    }),
});

export const clientActions = clientSlice.actions;

/** Fetches the devices' local addresses from the cloud. */
export const deviceIpUpdateSignal = createAction('signal/deviceIpUpdate');

export const getClientInfoList = createSelector(
  [(state: Pick<StoreState, 'client'>) => state.client],
  (client) => Object.values(client),
);

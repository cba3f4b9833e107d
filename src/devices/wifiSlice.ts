import { createAsyncThunk, createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { StoreState } from '#/core/store/storeAccess';
import { getWifiName, type NetworkState } from '#/platform/network';

/** The last state that the platform has reported. `isInternetReachable` is missing while it is unknown. */
export type NetState = Partial<NetworkState>;

export interface WifiState {
  /** The home network, which is suggested again in the next device setup. */
  ssid: string;
  /** Secret. Kept in the secure storage and never sent to the cloud. */
  password: string;
  lastSavedSsid?: string;
  netState?: NetState;
}

declare module '#/core/store/storeAccess' {
  interface StoreState {
    wifi: WifiState;
  }
}

export const saveCurrentWifiSsid = createAsyncThunk('wifi/saveCurrentWifiSsid', () => getWifiName());

const initialState: WifiState = { ssid: '', password: '' };

export const wifiSlice = createSlice({
  name: 'wifi',
  initialState,
  reducers: {
    /** Removes the password if the network changes. */
    setWifiSsid: (state, { payload }: PayloadAction<string>) => {
      if (payload !== state.ssid) state.password = '';
      state.ssid = payload;
    },
    setWifiCredentials: (state, { payload }: PayloadAction<{ ssid: string; password: string }>) => {
      state.ssid = payload.ssid;
      state.password = payload.password;
    },
    setNetState: (state, { payload }: PayloadAction<NetState>) => {
      state.netState = payload;
    },
  },
  extraReducers: (builder) =>
    builder.addCase(saveCurrentWifiSsid.fulfilled, (state, { payload }) => {
      state.lastSavedSsid = payload ?? undefined;
    }),
});

export const wifiActions = wifiSlice.actions;

type WithWifi = Pick<StoreState, 'wifi'>;

export const getSsid = (state: WithWifi): string => state.wifi.ssid;
export const getPassword = (state: WithWifi): string => state.wifi.password;
export const getNetState = (state: WithWifi): NetState | undefined => state.wifi.netState;
export const getNetStateType = (state: WithWifi) => state.wifi.netState?.type;
export const getNetStateIsConnected = (state: WithWifi) => state.wifi.netState?.isConnected;
export const getNetStateIsInternetReachable = (state: WithWifi) => state.wifi.netState?.isInternetReachable;
export const isConnectedToWifi = (state: WithWifi): boolean => state.wifi.netState?.type === 'wifi';

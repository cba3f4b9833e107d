import { createAsyncThunk, createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { StoreState } from '#/core/store/storeAccess';
import { getWifiName, type NetworkState } from '#/platform/network';

/** What the platform said last; `isInternetReachable` is absent while it does not know. */
export type NetState = Partial<NetworkState>;

export interface WifiState {
  /** The home network, offered again by the next device set-up. */
  ssid: string;
  /** Secret: kept in the secure storage, never sent to the cloud. */
  password: string;
  lastSavedSsid?: string;
  netState?: NetState;
}

declare module '#/core/store/storeAccess' {
  interface StoreState {
    wifi: WifiState;
  }
}

/** Remembers the name of the network the phone is in. */
export const saveCurrentWifiSsid = createAsyncThunk('wifi/saveCurrentWifiSsid', () => getWifiName());

const initialState: WifiState = { ssid: '', password: '' };

export const wifiSlice = createSlice({
  name: 'wifi',
  initialState,
  reducers: {
    /** Another network than before has a password that nobody knows here. */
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

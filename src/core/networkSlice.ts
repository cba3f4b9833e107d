import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { getNetworkState, type NetworkState, onNetworkChange } from '#/platform/network';
import { logS } from './logging/log';

export interface ConnectivityState {
  isConnected: boolean;
}

declare module './store/storeAccess' {
  interface StoreState {
    network: ConnectivityState;
  }
}

export const networkSlice = createSlice({
  name: 'network',
  initialState: { isConnected: true } as ConnectivityState,
  reducers: {
    setConnectivity: (state, { payload }: PayloadAction<boolean>) => {
      state.isConnected = payload;
    },
  },
});

export const networkActions = networkSlice.actions;

/** Tells the connectivity of the moment and every later change. */
export function followConnectivity(tell: (isConnected: boolean) => void): void {
  let changed = false;
  onNetworkChange(({ isConnected }: NetworkState) => {
    changed = true;
    tell(isConnected);
  });
  getNetworkState().then(
    ({ isConnected }) => {
      if (!changed) tell(isConnected);
    },
    (error) => logS('followConnectivity', error),
  );
}

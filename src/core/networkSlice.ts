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

/** Calls the listener with the current network state, and after every change. Returns a function that unsubscribes. */
export function followNetworkState(listener: (state: NetworkState) => void): () => void {
  let hasChanged = false;
  const stop = onNetworkChange((state) => {
    hasChanged = true;
    listener(state);
  });
  getNetworkState().then(
    (state) => {
      if (!hasChanged) listener(state);
    },
    (error) => logS('followNetworkState', error),
  );
  return stop;
}

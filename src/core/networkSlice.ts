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

/** Tells the network state of the moment and every later one, until the function it returns is called. */
export function followNetworkState(tell: (state: NetworkState) => void): () => void {
  let hasChanged = false;
  const stop = onNetworkChange((state) => {
    hasChanged = true;
    tell(state);
  });
  getNetworkState().then(
    (state) => {
      if (!hasChanged) tell(state);
    },
    (error) => logS('followNetworkState', error),
  );
  return stop;
}

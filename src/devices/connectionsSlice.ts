import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { StoreState } from '#/core/store/storeAccess';

/** The phase of a device setup, or `idle`. During a setup, the app doesn't reconnect to devices in the background. */
export type OnboardingMode = 'idle' | 'running' | 'start-listener' | 'listening';

export interface ConnectionsState {
  onboardingMode: OnboardingMode;
}

declare module '#/core/store/storeAccess' {
  interface StoreState {
    connections: ConnectionsState;
  }
}

export const connectionsSlice = createSlice({
  name: 'connections',
  initialState: { onboardingMode: 'idle' } as ConnectionsState,
  reducers: {
    setOnboardingMode: (state, { payload }: PayloadAction<OnboardingMode>) => {
      state.onboardingMode = payload;
    },
  },
});

export const connectionActions = connectionsSlice.actions;

export const getOnboardingMode = (state: Pick<StoreState, 'connections'>): OnboardingMode =>
  state.connections.onboardingMode;

import { createSlice } from '@reduxjs/toolkit';
import { accountActions } from '#/core/account/accountSlice';
import type { StoreState } from '#/core/store/storeAccess';

/** Whether the app has read the user's home since the login. Survives a restart of the app. */
export interface HomeState {
  status: 'loading' | 'unreachable' | 'known';
}

declare module '#/core/store/storeAccess' {
  interface StoreState {
    home: HomeState;
  }
}

const initialState: HomeState = { status: 'loading' };

export const homeSlice = createSlice({
  name: 'home',
  initialState,
  reducers: {
    setKnown: (state) => {
      state.status = 'known';
    },
    /** Does nothing if the home is already known, because the app can still show it. */
    setUnreachable: (state) => {
      if (state.status !== 'known') state.status = 'unreachable';
    },
  },
  extraReducers: (builder) => builder.addCase(accountActions.logout, () => initialState),
});

export const homeActions = homeSlice.actions;

/** Until the home is known, an empty list doesn't mean that the home is empty. */
export const getHomeStatus = (state: Partial<Pick<StoreState, 'home'>>): HomeState['status'] =>
  state.home?.status ?? 'known';

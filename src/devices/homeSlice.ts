import { createSlice } from '@reduxjs/toolkit';
import { accountActions } from '#/core/account/accountSlice';
import type { StoreState } from '#/core/store/storeAccess';

/** Whether the app has learned since the login, be it before its last start, what the user's home holds. */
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
    noteRead: (state) => {
      state.status = 'known';
    },
    /** Of a home that is known, the app shows what it has. */
    noteFailedRead: (state) => {
      if (state.status !== 'known') state.status = 'unreachable';
    },
  },
  extraReducers: (builder) => builder.addCase(accountActions.logout, () => initialState),
});

export const homeActions = homeSlice.actions;

/** Until the home is known, an empty list says nothing about it. */
export const getHomeStatus = (state: Partial<Pick<StoreState, 'home'>>): HomeState['status'] =>
  state.home?.status ?? 'known';

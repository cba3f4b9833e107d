import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { accountActions } from '#/core/account/accountSlice';
import { ownEntry } from '#/core/ownEntry';
import type { StoreState } from '#/core/store/storeAccess';
import type { Timer } from './timersSlice';

declare module '#/core/store/storeAccess' {
  interface StoreState {
    /** By timer, the last end of it that this phone has seen. */
    countdowns: Record<number, number>;
  }
}

/** Countdowns that are over as far as this phone's user is concerned: the cloud hears of it later. */
export const countdownsSlice = createSlice({
  name: 'countdowns',
  initialState: {} as Record<number, number>,
  reducers: {
    noteEnd: (
      state,
      { payload: { id, runningUntil } }: PayloadAction<{ id: number; runningUntil: number }>,
    ) => {
      state[id] = runningUntil;
    },
  },
  extraReducers: (builder) => builder.addCase(accountActions.logout, () => ({})),
});

export const { noteEnd } = countdownsSlice.actions;

type WithCountdowns = Pick<StoreState, 'countdowns'>;

/** Whether it runs as far as its user is concerned: its devices and the other phones may hear of its end later. */
export const isTimerRunning =
  ({ id, runningUntil }: Timer) =>
  ({ countdowns }: WithCountdowns): boolean =>
    Boolean(runningUntil) && ownEntry(countdowns, id) !== runningUntil;

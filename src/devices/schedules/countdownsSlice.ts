import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { accountActions } from '#/core/account/accountSlice';
import { ownEntry } from '#/core/ownEntry';
import type { StoreState } from '#/core/store/storeAccess';
import type { Timer } from './timersSlice';

/** The end of a countdown by this phone's own clock. */
export interface Countdown {
  runningUntil: number;
  isOver: boolean;
}

declare module '#/core/store/storeAccess' {
  interface StoreState {
    countdowns: Record<number, Countdown>;
  }
}

/** What this phone alone knows of the timers: other phones wrote their ends by clocks of their own. */
export const countdownsSlice = createSlice({
  name: 'countdowns',
  initialState: {} as Record<number, Countdown>,
  reducers: {
    noteCountdown: (state, { payload: { id, ...countdown } }: PayloadAction<Countdown & { id: number }>) => {
      state[id] = countdown;
    },
  },
  extraReducers: (builder) => builder.addCase(accountActions.logout, () => ({})),
});

export const { noteCountdown } = countdownsSlice.actions;

type WithCountdowns = Pick<StoreState, 'countdowns'>;

const getCountdown = ({ countdowns }: WithCountdowns, { id, runningUntil }: Timer): Countdown | undefined => {
  const countdown = ownEntry(countdowns, id);
  return countdown?.runningUntil === runningUntil ? countdown : undefined;
};

export const isOwnCountdown =
  (timer: Timer) =>
  (state: WithCountdowns): boolean =>
    getCountdown(state, timer) !== undefined;

/** Whether it runs as far as its user is concerned: its devices and the other phones may hear of its end later. */
export const isTimerRunning =
  (timer: Timer) =>
  (state: WithCountdowns): boolean =>
    Boolean(timer.runningUntil) && !getCountdown(state, timer)?.isOver;

import { createSelector, createSlice } from '@reduxjs/toolkit';
import { ownEntry } from '#/core/ownEntry';
import type { StoreState } from '#/core/store/storeAccess';
import { recordMapReducers } from './recordMapReducers';
import type { ScheduleTask } from './scheduleTask';

/** A countdown that the devices run. */
export interface Timer {
  /** 1 to 99, also the slot on the devices. */
  id: number;
  name: string;
  /** Milliseconds. */
  duration: number;
  tasks: ScheduleTask[];
  /** When the running timer ends; 0 or absent while it stands still. */
  runningUntil?: number;
  /** Local ids of the devices that hold the timer in a slot. */
  savedDevices?: string[];
}

export type TimersState = Record<number, Timer>;

declare module '#/core/store/storeAccess' {
  interface StoreState {
    timers: TimersState;
  }
}

const { put, drop, replaceAll, reset } = recordMapReducers<Timer>();

/** All but `setTimers` and `resetTimer` send the settings to the cloud. */
export const timersSlice = createSlice({
  name: 'timers',
  initialState: {} as TimersState,
  reducers: {
    addTimer: put,
    updateTimer: put,
    deleteTimer: drop,
    setTimers: replaceAll,
    setTimersWithSync: replaceAll,
    resetTimer: reset,
  },
});

export const timerActions = timersSlice.actions;

type WithTimers = Pick<StoreState, 'timers'>;

/** In ascending order of the ids, as whole-number keys always are. */
export const getTimers = createSelector([(state: WithTimers) => state.timers], (timers) =>
  Object.values(timers),
);

export const getTimerById =
  (id: number | undefined) =>
  (state: WithTimers): Timer | undefined =>
    ownEntry(state.timers, id);

import { createSelector, createSlice } from '@reduxjs/toolkit';
import { ownEntry } from '#/core/ownEntry';
import type { StoreState } from '#/core/store/storeAccess';
import { recordMapReducers } from './recordMapReducers';
import type { ScheduleTask } from './scheduleTask';

/** A countdown that runs on the devices. */
export interface Timer {
  /** From 1 to 99. Also the number of its slot on the devices. */
  id: number;
  name: string;
  /** In milliseconds. */
  duration: number;
  tasks: ScheduleTask[];
  /** The cloud time at which the timer ends, in milliseconds. 0 or missing if it isn't running. */
  runningUntil?: number;
  /** The local ids of the devices that have the timer in a slot. */
  savedDevices?: string[];
}

export type TimersState = Record<number, Timer>;

declare module '#/core/store/storeAccess' {
  interface StoreState {
    timers: TimersState;
  }
}

const { put, remove, replaceAll, reset } = recordMapReducers<Timer>();

/** All actions except `setTimers` and `resetTimer` trigger an upload to the cloud. */
export const timersSlice = createSlice({
  name: 'timers',
  initialState: {} as TimersState,
  reducers: {
    addTimer: put,
    updateTimer: put,
    deleteTimer: remove,
    setTimers: replaceAll,
    setTimersWithSync: replaceAll,
    resetTimer: reset,
  },
});

export const timerActions = timersSlice.actions;

type WithTimers = Pick<StoreState, 'timers'>;

/** The timers are sorted by id, because objects keep integer keys in ascending order. */
export const getTimers = createSelector([(state: WithTimers) => state.timers], (timers) =>
  Object.values(timers),
);

export const getTimerById =
  (id: number | undefined) =>
  (state: WithTimers): Timer | undefined =>
    ownEntry(state.timers, id);

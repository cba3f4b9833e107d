import { createSelector, createSlice } from '@reduxjs/toolkit';
import { ownEntry } from '#/core/ownEntry';
import type { StoreState } from '#/core/store/storeAccess';
import { recordMapReducers } from './recordMapReducers';
import type { ScheduleTask } from './scheduleTask';

/** A weekly schedule, stored and run by the devices themselves. */
export interface Routine {
  /** From 201 to 299. Also the number of its slot on the devices. */
  id: number;
  name: string;
  isEnabled: boolean;
  type: 'FIXED_TIME';
  /** 1 is Monday, 7 is Sunday. */
  dayOfWeek: number[];
  hour: number;
  minute: number;
  tasks: ScheduleTask[];
}

export type RoutinesState = Record<number, Routine>;

declare module '#/core/store/storeAccess' {
  interface StoreState {
    routines: RoutinesState;
  }
}

const { put, remove, replaceAll, reset } = recordMapReducers<Routine>();

/** All actions except `setRoutines` and `resetRoutines` trigger an upload to the cloud. */
export const routinesSlice = createSlice({
  name: 'routines',
  initialState: {} as RoutinesState,
  reducers: {
    addRoutine: put,
    updateRoutine: put,
    deleteRoutine: remove,
    setRoutines: replaceAll,
    setRoutinesWithSync: replaceAll,
    resetRoutines: reset,
  },
});

export const routineActions = routinesSlice.actions;

type WithRoutines = Pick<StoreState, 'routines'>;

export const getRoutineState = (state: WithRoutines): RoutinesState => state.routines;

/** The routines are sorted by id, because objects keep integer keys in ascending order. */
export const getRoutines = createSelector([getRoutineState], (routines) => Object.values(routines));

export const getRoutineById =
  (id: number | undefined) =>
  (state: WithRoutines): Routine | undefined =>
    ownEntry(state.routines, id);

/** Returns the part of a routine that devices store while it is enabled. */
export const getSchedule = ({ dayOfWeek, hour, minute, tasks }: Routine) => ({
  dayOfWeek,
  hour,
  minute,
  tasks,
});

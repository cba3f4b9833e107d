import { createSelector, createSlice } from '@reduxjs/toolkit';
import { ownEntry } from '#/core/ownEntry';
import type { StoreState } from '#/core/store/storeAccess';
import { recordMapReducers } from './recordMapReducers';
import type { ScheduleTask } from './scheduleTask';

/** A weekly programme that the devices run from their own slots. */
export interface Routine {
  /** 201 to 299, also the slot on the devices. */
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

const { put, drop, replaceAll, reset } = recordMapReducers<Routine>();

/** All but `setRoutines` and `resetRoutines` send the settings to the cloud. */
export const routinesSlice = createSlice({
  name: 'routines',
  initialState: {} as RoutinesState,
  reducers: {
    addRoutine: put,
    updateRoutine: put,
    deleteRoutine: drop,
    setRoutines: replaceAll,
    setRoutinesWithSync: replaceAll,
    resetRoutines: reset,
  },
});

export const routineActions = routinesSlice.actions;

type WithRoutines = Pick<StoreState, 'routines'>;

export const getRoutineState = (state: WithRoutines): RoutinesState => state.routines;

/** In ascending order of the ids, as whole-number keys always are. */
export const getRoutines = createSelector([getRoutineState], (routines) => Object.values(routines));

export const getRoutineById =
  (id: number | undefined) =>
  (state: WithRoutines): Routine | undefined =>
    ownEntry(state.routines, id);

/** What devices know of a routine that is switched on. */
export const getSchedule = ({ dayOfWeek, hour, minute, tasks }: Routine) => ({
  dayOfWeek,
  hour,
  minute,
  tasks,
});

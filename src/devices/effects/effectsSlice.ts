import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { accountActions } from '#/core/account/accountSlice';
import { nonNullable } from '#/core/lists';
import { createListSelector } from '#/core/store/createListSelector';
import type { StoreState } from '#/core/store/storeAccess';
import { airPuvraScenarios } from './airPuvraScenarios';
import type { Effect } from './effect';
import { getReadableEffect } from './effectReader';
import { lampScenes } from './lampScenes';

/** All effects that come with the app. */
export const scenes: Effect[] = [...lampScenes, ...airPuvraScenarios];

export interface EffectsState {
  list: Effect[];
  /** Whether a scene with a nature sound also starts the sound. */
  soundAutoPlay: boolean;
  /** Whether this is the account's list. Missing for the list that comes with the app. */
  isSaved?: boolean;
}

declare module '#/core/store/storeAccess' {
  interface StoreState {
    effects: EffectsState;
  }
}

const initialState: EffectsState = { list: scenes, soundAutoPlay: true };

/** All actions except `setEffects` and `setAutoPlayState` are sent to the cloud and the account's other phones. */
export const effectsSlice = createSlice({
  name: 'effects',
  initialState,
  reducers: {
    addEffect: (state, { payload }: PayloadAction<Effect>) => {
      state.list.push(payload);
    },
    /** Merges the fields into the effect, one level deep. */
    updateEffect: (state, { payload }: PayloadAction<Partial<Effect> & Pick<Effect, 'id'>>) => {
      const effect = state.list.find(({ id }) => id === payload.id);
      if (effect) Object.assign(effect, payload);
    },
    deleteEffect: (state, { payload }: PayloadAction<number>) => {
      state.list = state.list.filter(({ id }) => id !== payload);
    },
    setEffects: (state, { payload }: PayloadAction<Effect[]>) => {
      state.list = payload;
      state.isSaved = true;
    },
    setAutoPlayState: (state, { payload }: PayloadAction<boolean>) => {
      state.soundAutoPlay = payload;
    },
    resetEffects: () => initialState,
  },
  extraReducers: (builder) =>
    builder.addCase(accountActions.logout, (state) => {
      delete state.isSaved;
    }),
});

export const effectActions = effectsSlice.actions;

type WithEffects = Partial<Pick<StoreState, 'effects'>>;

const noEffects: Effect[] = [];

/** Returns all stored effects, even those that this app can't use. Use this for data that goes back to the cloud. */
export const getAllEffects = (state: WithEffects): Effect[] => state.effects?.list ?? noEffects;

export const getEffects = createListSelector([getAllEffects], (effects) =>
  effects.map(getReadableEffect).filter(nonNullable),
);

export const getEffectById =
  (id: number | undefined) =>
  (state: WithEffects): Effect | undefined =>
    id ? getEffects(state).find((effect) => effect.id === id) : undefined;

/** Whether the store has the account's effects, and not only those that come with the app. */
export const hasSavedEffects = ({ effects }: Pick<StoreState, 'effects'>): boolean =>
  Boolean(effects.isSaved) && effects.list.length > 0;

export const getAutoPlayState = (state: Pick<StoreState, 'effects'>): boolean => state.effects.soundAutoPlay;

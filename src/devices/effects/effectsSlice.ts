import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { createListSelector } from '#/core/store/createListSelector';
import type { StoreState } from '#/core/store/storeAccess';
import { airPuvraScenarios } from './airPuvraScenarios';
import type { Effect } from './effect';
import { lampScenes } from './lampScenes';

/** All that come with the app. */
export const scenes: Effect[] = [...lampScenes, ...airPuvraScenarios];

export interface EffectsState {
  list: Effect[];
  /** A scene with a nature sound starts it too. */
  soundAutoPlay: boolean;
}

declare module '#/core/store/storeAccess' {
  interface StoreState {
    effects: EffectsState;
  }
}

const initialState: EffectsState = { list: scenes, soundAutoPlay: true };

/** All but `setEffects` and `setAutoPlayState` tell the account's other phones. */
export const effectsSlice = createSlice({
  name: 'effects',
  initialState,
  reducers: {
    addEffect: (state, { payload }: PayloadAction<Effect>) => {
      state.list.push(payload);
    },
    /** Overlays the effect one level deep. */
    updateEffect: (state, { payload }: PayloadAction<Partial<Effect> & Pick<Effect, 'id'>>) => {
      const effect = state.list.find(({ id }) => id === payload.id);
      if (effect) Object.assign(effect, payload);
    },
    deleteEffect: (state, { payload }: PayloadAction<number>) => {
      state.list = state.list.filter(({ id }) => id !== payload);
    },
    setEffects: (state, { payload }: PayloadAction<Effect[]>) => {
      state.list = payload;
    },
    setAutoPlayState: (state, { payload }: PayloadAction<boolean>) => {
      state.soundAutoPlay = payload;
    },
    resetEffects: () => initialState,
  },
});

export const effectActions = effectsSlice.actions;

type WithEffects = Partial<Pick<StoreState, 'effects'>>;

const none: Effect[] = [];

/** As the cloud keeps them, for what goes back there. */
export const getAllEffects = (state: WithEffects): Effect[] => state.effects?.list ?? none;

/** Other apps have written the list as well: without these no screen can draw an effect, and no device play it. */
const isUsable = ({ id, label, colors, commands }: Effect): boolean =>
  typeof id === 'number' &&
  typeof label === 'string' &&
  typeof commands === 'string' &&
  Array.isArray(colors) &&
  colors.every((color) => typeof color === 'string');

export const getEffects = createListSelector([getAllEffects], (effects) => effects.filter(isUsable));

export const getEffectById =
  (id: number | undefined) =>
  (state: WithEffects): Effect | undefined =>
    id ? getEffects(state).find((effect) => effect.id === id) : undefined;

export const getAutoPlayState = (state: Pick<StoreState, 'effects'>): boolean => state.effects.soundAutoPlay;

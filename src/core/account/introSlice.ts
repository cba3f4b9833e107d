import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { StoreState } from '../store/storeAccess';

export interface IntroState {
  /** Whether the user has seen the intro pages. If so, they open at the last page. */
  finished: boolean;
}

declare module '../store/storeAccess' {
  interface StoreState {
    intro: IntroState;
  }
}

const initialState: IntroState = { finished: false };

export const introSlice = createSlice({
  name: 'intro',
  initialState,
  reducers: {
    finished(state, { payload }: PayloadAction<boolean>) {
      state.finished = payload;
    },
  },
});

export const introActions = introSlice.actions;

export const getFinished = (state: Pick<StoreState, 'intro'>): boolean => state.intro.finished;

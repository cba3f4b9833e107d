import { createSelector, createSlice } from '@reduxjs/toolkit';
import { ownEntry } from '#/core/ownEntry';
import type { StoreState } from '#/core/store/storeAccess';
import type { Automation } from './automation';
import { recordMapReducers } from './recordMapReducers';

export type AutomationsState = Record<string, Automation>;

declare module '#/core/store/storeAccess' {
  interface StoreState {
    automations: AutomationsState;
  }
}

const { put, remove, replaceAll, reset } = recordMapReducers<Automation>();

/**
 * All actions except `setAutomations` and `resetAutomations` trigger an upload for the account's other phones. The
 * upload doesn't change the cloud's automation service, so update that first.
 */
export const automationsSlice = createSlice({
  name: 'automations',
  initialState: {} as AutomationsState,
  reducers: {
    addAutomation: put,
    updateAutomation: put,
    deleteAutomation: remove,
    setAutomations: replaceAll,
    setAutomationsWithSync: replaceAll,
    resetAutomations: reset,
  },
});

export const automationActions = automationsSlice.actions;

type WithAutomations = Pick<StoreState, 'automations'>;

/** Returns the automations in the order in which they were first stored. */
export const getAutomations = createSelector([(state: WithAutomations) => state.automations], (automations) =>
  Object.values(automations),
);

export const getAutomationById =
  (id: string | undefined) =>
  (state: WithAutomations): Automation | undefined =>
    ownEntry(state.automations, id);

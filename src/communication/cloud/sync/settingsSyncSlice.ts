import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { accountActions } from '#/core/account/accountSlice';
import { ownEntry } from '#/core/ownEntry';
import type { StoreState } from '#/core/store/storeAccess';
import { type ListName, listNames } from './homeLists';
import type { OwnChange, OwnChanges } from './ownChanges';

interface CountedChange extends OwnChange {
  /** The number of the latest change, so that one made during an upload still counts as unsent. */
  at: number;
}

export interface SettingsSyncState {
  /** How many changes the user has made. */
  count: number;
  /** Those that the cloud has not confirmed: no document from there may undo them. */
  unsent: OwnChanges<CountedChange>;
  /** The store has heard of everything that other phones changed. */
  isCurrent: boolean;
  /** Lists that the cloud did not name when it was read last. */
  untold: ListName[];
  /** How many changes of other phones have come over the websocket. */
  received: number;
}

declare module '#/core/store/storeAccess' {
  interface StoreState {
    settingsSync: SettingsSyncState;
  }
}

const initialState: SettingsSyncState = {
  count: 0,
  unsent: {},
  isCurrent: false,
  untold: [],
  received: 0,
};

/** Both changes as one. */
function join(before: OwnChange | undefined, { kind, fields }: OwnChange): OwnChange {
  if (kind !== 'changed' || !before) return { kind, fields };
  if (before.kind === 'new' || !before.fields || !fields) return { kind: before.kind };
  return { kind, fields: [...new Set([...before.fields, ...fields])] };
}

export const settingsSyncSlice = createSlice({
  name: 'settingsSync',
  initialState,
  reducers: {
    noteOwnChanges: (state, { payload }: PayloadAction<OwnChanges>) => {
      const at = ++state.count;
      for (const name of [...listNames, 'configuration'] as const) {
        for (const [id, change] of Object.entries(payload[name] ?? {})) {
          state.unsent[name] ??= {};
          const known = state.unsent[name];
          known[id] = { ...join(ownEntry(known, id), change), at };
        }
      }
    },
    /** The cloud has the named lists as they were after that many changes. */
    confirmSent: (state, { payload }: PayloadAction<{ count: number; names: (keyof OwnChanges)[] }>) => {
      for (const name of payload.names) {
        const changes = state.unsent[name] ?? {};
        for (const id of Object.keys(changes)) if (changes[id]!.at <= payload.count) delete changes[id];
        if (Object.keys(changes).length === 0) delete state.unsent[name];
      }
    },
    /** Another phone may have changed something unheard: the cloud is to be read before it is written. */
    setIsCurrent: (state, { payload }: PayloadAction<boolean>) => {
      state.isCurrent = payload;
    },
    setUntold: (state, { payload }: PayloadAction<ListName[]>) => {
      state.untold = payload;
    },
    countReceived: (state) => {
      state.received++;
    },
  },
  extraReducers: (builder) => builder.addCase(accountActions.logout, () => initialState),
});

export const settingsSyncActions = settingsSyncSlice.actions;

export const getSettingsSync = (state: Pick<StoreState, 'settingsSync'>): SettingsSyncState =>
  state.settingsSync;

export const hasUnsentChanges = (state: Pick<StoreState, 'settingsSync'>): boolean =>
  Object.keys(state.settingsSync.unsent).length > 0;

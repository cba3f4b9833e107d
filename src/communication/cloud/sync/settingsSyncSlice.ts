import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { accountActions } from '#/core/account/accountSlice';
import { ownEntry } from '#/core/ownEntry';
import type { StoreState } from '#/core/store/storeAccess';
import { ageOf } from '#/core/time';
import { connectionTimes } from '../../connectionTimes';
import type { Claim } from './claims';
import { type KeptName, keptNames, type ListName } from './homeLists';
import { addChange, type OwnChanges, type UnsafeChange, type UnsafeChanges } from './ownChanges';

export interface SettingsSyncState {
  /** How many changes the user has made. */
  count: number;
  /** What this phone stands up for: another one's list could still undo it (`joinRecords.ts`). */
  claims: OwnChanges<UnsafeChange>;
  /** When other phones have changed, made or removed a record, by list and id; old times are forgotten. */
  heard: Record<string, number>;
  /** Lists that the cloud did not name when it was read last. */
  untold: ListName[];
}

declare module '#/core/store/storeAccess' {
  interface StoreState {
    settingsSync: SettingsSyncState;
  }
}

const initialState: SettingsSyncState = {
  count: 0,
  claims: {},
  heard: {},
  untold: [],
};

/** What this phone stands up for in the named lists. */
export const claimsOf = ({ claims }: SettingsSyncState, names: readonly KeptName[]): Claim[] =>
  names.flatMap((name) => Object.values(claims[name] ?? {})).flatMap(({ parts }) => Object.values(parts));

interface Sent {
  /** The state of `count` when the lists were written. */
  count: number;
  names: readonly KeptName[];
  /** When they left. */
  sentAt: number;
}

const sentClaims = (state: SettingsSyncState, { count, names }: Sent): Claim[] =>
  claimsOf(state, names).filter(({ at }) => at <= count);

interface Received {
  name: KeptName;
  changes: UnsafeChanges;
  ids: readonly string[];
}

/** Longer than a phone stands up for what its user did. */
const getGuardedTime = (): number => 4 * connectionTimes.settling;

const heardKey = (name: KeptName, id: string) => `${name}/${id}`;

export const settingsSyncSlice = createSlice({
  name: 'settingsSync',
  initialState,
  reducers: {
    /** The cloud may have taken them already, by a request that left at that time. */
    noteOwnChanges: {
      prepare: (changes: OwnChanges, sentAt?: number) => ({ payload: { changes, sentAt } }),
      reducer: (state, { payload }: PayloadAction<{ changes: OwnChanges; sentAt?: number }>) => {
        const at = ++state.count;
        for (const name of keptNames) {
          for (const [id, change] of Object.entries(payload.changes[name] ?? {})) {
            state.claims[name] ??= {};
            const known = state.claims[name];
            known[id] = addChange(ownEntry(known, id), change, { at, sentAt: payload.sentAt });
          }
        }
      },
    },
    /** They are on their way to the other phones and the cloud. */
    noteSent: (state, { payload }: PayloadAction<Sent>) => {
      for (const claim of sentClaims(state, payload)) claim.sentAt ??= payload.sentAt;
    },
    /** The cloud has taken them, which does not make them safe. */
    noteSaved: (state, { payload }: PayloadAction<Sent>) => {
      for (const claim of sentClaims(state, payload)) claim.takenAt ??= payload.sentAt;
    },
    /** What is left of the changes after they were joined with a list from elsewhere, and what that has changed. */
    noteReceived: (state, { payload: { name, changes, ids } }: PayloadAction<Received>) => {
      if (Object.keys(changes).length > 0) state.claims[name] = changes;
      else delete state.claims[name];
      for (const [key, time] of Object.entries(state.heard))
        if (ageOf(time) > getGuardedTime()) delete state.heard[key];
      for (const id of ids) state.heard[heardKey(name, id)] = Date.now();
    },
    setUntold: (state, { payload }: PayloadAction<ListName[]>) => {
      state.untold = payload;
    },
  },
  extraReducers: (builder) => builder.addCase(accountActions.logout, () => initialState),
});

export const settingsSyncActions = settingsSyncSlice.actions;

type WithSync = Pick<StoreState, 'settingsSync'>;

export const getSettingsSync = (state: WithSync): SettingsSyncState => state.settingsSync;

/** Whether another phone may still stand up for what it has made of the record. */
export const isHeardLately = ({ settingsSync: { heard } }: WithSync, name: KeptName, id: string): boolean =>
  ageOf(ownEntry(heard, heardKey(name, id)) ?? 0) <= getGuardedTime();

/** Whether the cloud has yet to take it, for the first time or again. */
export const isUnsaved = ({ parts }: UnsafeChange): boolean =>
  Object.values(parts).some(({ takenAt }) => takenAt === undefined);

export const hasUnsavedChanges = (
  { settingsSync: { claims } }: WithSync,
  names: readonly KeptName[],
): boolean => names.some((name) => Object.values(claims[name] ?? {}).some(isUnsaved));

/** Whether this phone's user has changed the record, and the cloud has yet to take it. */
export const isUnsavedHere = (
  { settingsSync: { claims } }: WithSync,
  name: KeptName,
  id: string,
): boolean => {
  const change = ownEntry(claims[name] ?? {}, id);
  return change !== undefined && isUnsaved(change);
};

import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { accountActions } from '#/core/account/accountSlice';
import { ownEntry } from '#/core/ownEntry';
import type { StoreState } from '#/core/store/storeAccess';
import { ageOf } from '#/core/time';
import { homeActions } from '#/devices/homeSlice';
import { connectionTimes } from '../../connectionTimes';
import type { Claim } from './claims';
import { hasSlept } from './hasSlept';
import { type KeptName, keptNames, type ListName } from './homeLists';
import { addChange, type OwnChanges, type UnsafeChange, type UnsafeChanges } from './ownChanges';

export interface SettingsSyncState {
  /** How many changes the user has made. */
  count: number;
  /** What this phone stands up for: another one's list could still undo it (`joinRecords.ts`). */
  claims: OwnChanges<UnsafeChange>;
  /** When other phones have changed, made or removed a record, by list and id; old times are forgotten. */
  heard: Record<string, number>;
  /** The store has heard of everything that other phones changed. */
  isCurrent: boolean;
  /** When the cloud was read last, by this phone's clock. */
  readAt: number;
  /** The last attempt to read it has failed. */
  isCloudAway: boolean;
  /** Lists that the cloud did not name when it was read last. */
  untold: ListName[];
  /** Something was saved while the channel to the other phones was closed. */
  isUnheard: boolean;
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
  claims: {},
  heard: {},
  isCurrent: false,
  readAt: 0,
  isCloudAway: false,
  untold: [],
  isUnheard: false,
  received: 0,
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
    noteOwnChanges: (state, { payload }: PayloadAction<OwnChanges>) => {
      const at = ++state.count;
      for (const name of keptNames) {
        for (const [id, change] of Object.entries(payload[name] ?? {})) {
          state.claims[name] ??= {};
          const known = state.claims[name];
          known[id] = addChange(ownEntry(known, id), change, at);
        }
      }
    },
    /** They are on their way to the cloud. */
    noteOut: (state, { payload }: PayloadAction<Sent>) => {
      for (const claim of sentClaims(state, payload)) claim.sentAt ??= payload.sentAt;
    },
    noteTold: (state, { payload }: PayloadAction<Sent>) => {
      for (const claim of sentClaims(state, payload)) {
        claim.sentAt ??= payload.sentAt;
        claim.isTold = true;
      }
    },
    /** The cloud has taken them, which does not make them safe. */
    noteSaved: (state, { payload }: PayloadAction<Sent>) => {
      for (const claim of sentClaims(state, payload)) {
        claim.sentAt ??= payload.sentAt;
        claim.takenAt ??= payload.sentAt;
      }
    },
    /** What is left of the changes after they were joined with a list from elsewhere, and what that has changed. */
    noteReceived: (state, { payload: { name, changes, ids } }: PayloadAction<Received>) => {
      if (Object.keys(changes).length > 0) state.claims[name] = changes;
      else delete state.claims[name];
      for (const [key, time] of Object.entries(state.heard))
        if (ageOf(time) > getGuardedTime()) delete state.heard[key];
      for (const id of ids) state.heard[heardKey(name, id)] = Date.now();
    },
    /** Much may have happened while the app was away. */
    noteStart: (state) => {
      state.isCurrent = false;
      state.readAt = 0;
      state.isCloudAway = false;
    },
    /** Another phone may have changed something unheard: the cloud is to be read before it is written. */
    setIsCurrent: (state, { payload }: PayloadAction<boolean>) => {
      state.isCurrent = payload;
    },
    setUntold: (state, { payload }: PayloadAction<ListName[]>) => {
      state.untold = payload;
    },
    setIsUnheard: (state, { payload }: PayloadAction<boolean>) => {
      state.isUnheard = payload;
    },
    countReceived: (state) => {
      state.received++;
    },
  },
  extraReducers: (builder) =>
    builder
      .addCase(accountActions.logout, () => initialState)
      .addCase(homeActions.noteRead, (state) => {
        state.readAt = Date.now();
        state.isCloudAway = false;
      })
      .addCase(homeActions.noteFailedRead, (state) => {
        state.isCloudAway = true;
      }),
});

export const settingsSyncActions = settingsSyncSlice.actions;

type WithSync = Pick<StoreState, 'settingsSync'>;

export const getSettingsSync = (state: WithSync): SettingsSyncState => state.settingsSync;

/** Whether the store holds what other phones have changed, and hears of what they change. */
export const isCurrent = ({ settingsSync }: WithSync): boolean => settingsSync.isCurrent && !hasSlept();

/** So long after a read, the store still counts as current although changes of other phones may go unheard. */
const FRESH_MS = 10_000;

/** Whether the store can't lack what other phones changed: what is done to devices by it must not undo that. */
export const isSurelyCurrent = (state: WithSync): boolean =>
  isCurrent(state) || ageOf(state.settingsSync.readAt) < FRESH_MS;

/** Whether another phone may still stand up for what it has made of the record. */
export const isHeardLately = ({ settingsSync: { heard } }: WithSync, name: KeptName, id: string): boolean =>
  ageOf(ownEntry(heard, heardKey(name, id)) ?? 0) <= getGuardedTime();

/** Whether other phones have yet to hear of a change, for the first time or again. */
export const hasUntoldChanges = ({ settingsSync }: WithSync, names: readonly KeptName[]): boolean =>
  claimsOf(settingsSync, names).some(({ isTold }) => !isTold);

/** Whether the cloud has yet to take it, for the first time or again. */
export const isUnsaved = ({ parts }: UnsafeChange): boolean =>
  Object.values(parts).some(({ takenAt }) => takenAt === undefined);

export const hasUnsavedChanges = (
  { settingsSync: { claims } }: WithSync,
  names: readonly KeptName[],
): boolean => names.some((name) => Object.values(claims[name] ?? {}).some(isUnsaved));

import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { accountActions } from '#/core/account/accountSlice';
import { drawFraction, isTimeOf, type ListTimes, latestOf, nextTime, timeOf } from '#/core/changeTimes';
import { ownEntry } from '#/core/ownEntry';
import type { StoreState } from '#/core/store/storeAccess';
import { isChosen, type KeptName, keptLists, type ListName, type ListRules, type Times } from './homeLists';
import { type OwnChanges, timesAfter, WHOLE } from './ownChanges';
import { getLookAge } from './readLag';

/** What the cloud lacks of one list: by record and part, when it was changed. */
export type UnsavedList = Record<string, Record<string, number>>;

export interface SettingsSyncState {
  /** When everything was changed last, by whomever. */
  times: Times;
  /** What the cloud lacks, as far as this phone knows. */
  unsaved: Partial<Record<KeptName, UnsavedList>>;
  /** The latest change of a list that is saved apart of which the cloud's document does not tell the time; 0 for none. */
  untimed: number;
  /** The latest time that this phone has seen. */
  latest: number;
  /** Its own share of a millisecond. */
  fraction: number;
  /** When it has last saved or heard a change: for some seconds, the cloud's answers may lack that. */
  changedAt: number;
  /** When the cloud was last asked for the home that this phone has. */
  readAt: number;
  /** Lists that the cloud did not name then. */
  untold: ListName[];
  /** Its document had the times of the changes. */
  keepsTimes: boolean;
  /** It has taken some from this phone. */
  hasToldTimes: boolean;
}

declare module '#/core/store/storeAccess' {
  interface StoreState {
    settingsSync: SettingsSyncState;
  }
}

const createState = (): SettingsSyncState => ({
  times: {},
  unsaved: {},
  untimed: 0,
  latest: 0,
  fraction: drawFraction(),
  changedAt: 0,
  readAt: 0,
  untold: [],
  keepsTimes: false,
  hasToldTimes: false,
});

interface Noted {
  changes: OwnChanges;
  now: number;
  /** The app has concluded it from what was there: that is undone by any order that a user has given since. */
  isConclusion?: boolean;
  /** The cloud is about to take it, and the store afterwards. */
  isAhead?: boolean;
}

interface Received {
  name: KeptName;
  times: ListTimes;
  /** Of the cloud's own list. */
  unsaved?: UnsavedList;
}

interface Read {
  askedAt: number;
  untold: ListName[];
  keepsTimes: boolean;
  /** Whether it lacked some that this phone knows, if that could be told. */
  lacksTimes: boolean | undefined;
}

interface Sent {
  names: readonly KeptName[];
  /** `latest` when they were written. */
  latest: number;
}

export const settingsSyncSlice = createSlice({
  name: 'settingsSync',
  initialState: createState,
  reducers: {
    noteOwnChanges: {
      prepare: (changes: OwnChanges, how: Pick<Noted, 'isConclusion' | 'isAhead'> = {}) => ({
        payload: { changes, now: Date.now(), ...how },
      }),
      reducer: (state, { payload: { changes, now, isConclusion, isAhead } }: PayloadAction<Noted>) => {
        const time = nextTime(state.latest, state.fraction, now);
        state.latest = time;
        for (const [name, records] of Object.entries(changes) as [
          KeptName,
          OwnChanges[KeptName] & object,
        ][]) {
          const rules: ListRules = keptLists[name];
          state.times[name] ??= {};
          for (const [id, change] of Object.entries(records)) {
            const known = ownEntry(state.times[name], id) ?? {};
            const before = (part: string) => (part === WHOLE ? latestOf(known) : timeOf(known, part));
            const timeFor = (part: string) => (isConclusion ? before(part) + 1 : time);
            state.times[name][id] = timesAfter(rules, known, change, timeFor);
            if (rules.savedApart) state.untimed = time;
            if (isAhead) continue;
            const parts = change.kind === 'changed' ? Object.keys(change.parts) : [WHOLE];
            state.unsaved[name] ??= {};
            state.unsaved[name][id] = {
              ...(change.kind === 'changed' && ownEntry(state.unsaved[name], id)),
              ...Object.fromEntries(parts.map((part) => [part, time])),
            };
          }
        }
      },
    },
    /** The cloud has taken those lists. */
    noteSaved: (state, { payload: { names, latest } }: PayloadAction<Sent>) => {
      state.changedAt = Date.now();
      if (names.includes('configuration')) {
        state.hasToldTimes = true;
        if (state.untimed <= latest) state.untimed = 0;
      }
      for (const name of names) {
        const left = Object.entries(state.unsaved[name] ?? {}).flatMap(([id, parts]) => {
          const later = Object.entries(parts).filter(([, time]) => time > latest);
          return later.length > 0 ? [[id, Object.fromEntries(later)]] : [];
        });
        if (left.length > 0) state.unsaved[name] = Object.fromEntries(left);
        else delete state.unsaved[name];
      }
    },
    /** The cloud won't ever take them: whatever it has instead is right. */
    giveUp: (state, { payload: name }: PayloadAction<KeptName>) => {
      const time = nextTime(state.latest, state.fraction, 0);
      for (const [id, parts] of Object.entries(state.unsaved[name] ?? {})) {
        const known = state.times[name]?.[id] ?? {};
        if (WHOLE in parts) known.removed = { ...known.removed, [known.made ?? 0]: time };
        for (const part of Object.keys(parts)) {
          known.parts = { ...known.parts, [part]: time };
          known.marks = { ...known.marks, [part]: '' };
        }
      }
      delete state.unsaved[name];
      state.latest = time;
      state.untimed = time;
    },
    /** What is known of a list after it was joined with one from elsewhere. */
    noteReceived: (state, { payload: { name, times, unsaved } }: PayloadAction<Received>) => {
      state.times[name] = times;
      state.latest = Math.max(state.latest, ...Object.values(times).map(latestOf));
      if (!unsaved) state.changedAt = Date.now();
      else if (Object.keys(unsaved).length > 0) state.unsaved[name] = unsaved;
      else delete state.unsaved[name];
    },
    /** The cloud was asked at that time. */
    noteRead: (state, { payload }: PayloadAction<Read>) => {
      state.readAt = payload.askedAt;
      state.untold = payload.untold;
      state.keepsTimes = payload.keepsTimes;
      if (payload.lacksTimes !== undefined) state.untimed = payload.lacksTimes ? state.latest : 0;
    },
  },
  extraReducers: (builder) => builder.addCase(accountActions.logout, createState),
});

export const settingsSyncActions = settingsSyncSlice.actions;

type WithSync = Pick<StoreState, 'settingsSync'>;

export const getSettingsSync = (state: WithSync): SettingsSyncState => state.settingsSync;

/**
 * Whether the cloud has yet to take something that users have chosen, for the first time or again. What devices
 * report goes there with their next change.
 */
export const hasUnsavedChanges = (
  { settingsSync: { unsaved } }: WithSync,
  names: readonly KeptName[],
): boolean =>
  names.some((name) =>
    Object.values(unsaved[name] ?? {}).some((parts) =>
      Object.keys(parts).some((part) => part === WHOLE || isChosen(keptLists[name], part)),
    ),
  );

/** Whether the cloud has yet to take what this phone knows of the record. */
export const isUnsavedHere = ({ settingsSync: { unsaved } }: WithSync, name: KeptName, id: string): boolean =>
  ownEntry(unsaved[name] ?? {}, id) !== undefined;

/** Who changed a record so lately that some may not have heard of it. */
export function findLateChanges(
  { settingsSync: { latest, fraction } }: WithSync,
  times: ListTimes = {},
): Record<'own' | 'others', string[]> {
  const now = Math.max(latest, Date.now());
  const late = Object.keys(times).filter((id) => now - latestOf(times[id]!) < getLookAge());
  const isOwn = (id: string) => isTimeOf(fraction, latestOf(times[id]!));
  return { own: late.filter(isOwn), others: late.filter((id) => !isOwn(id)) };
}

import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { accountActions } from '#/core/account/accountSlice';
import {
  drawFraction,
  isGone,
  isTimeOf,
  type ListTimes,
  latestIn,
  latestOf,
  nextTime,
  type RecordTimes,
  timeOf,
} from '#/core/changeTimes';
import { homeTime } from '#/core/homeTime';
import { mapEntries, unlessEmpty } from '#/core/mapEntries';
import { ownEntry } from '#/core/ownEntry';
import { sameData } from '#/core/sameData';
import type { StoreState } from '#/core/store/storeAccess';
import { ageOf } from '#/core/time';
import {
  isChosen,
  type KeptName,
  keptLists,
  keptNames,
  type ListName,
  type ListRules,
  type Times,
  WHOLE,
} from '../document/homeLists';
import { type OwnChanges, timesAfter } from './ownChanges';
import { getLookAge, getReadLag } from './readLag';

/** What the cloud lacks of one list: by record and part, when it was changed. */
export type UnsavedList = Record<string, Record<string, number>>;

export interface SettingsSyncState {
  /** When everything was changed last, by whomever. */
  times: Times;
  /** What the cloud lacks, as far as this phone knows. */
  unsaved: Partial<Record<KeptName, UnsavedList>>;
  /**
   * When this phone has told a device last of a slot, by slot and device. It is the phone's own time, since it may learn
   * of the home's only later.
   */
  told: Record<string, Record<string, number>>;
  /** Lists that are saved apart, with the latest change of which the cloud's document does not tell the time. */
  lackingTimes: Partial<Record<KeptName, number>>;
  /** The latest time that this phone has seen. */
  latest: number;
  /** Its own share of a millisecond. */
  fraction: number;
  /**
   * When it has last saved or heard a change: for some seconds, the cloud's answers may lack that. It is the home's time,
   * since the phone's clock may be set meanwhile.
   */
  changedAt: number;
  /** When the cloud was last asked for the home that this phone has. */
  readAt: number;
  /** Lists that the cloud did not name then. */
  unnamed: ListName[];
  /** The cloud has taken times from this phone. */
  hasToldTimes: boolean;
  /** It has told some itself. */
  keepsTimes: boolean;
  /** When it was read last, it had forgotten some. */
  isForgetful: boolean;
}

declare module '#/core/store/storeAccess' {
  interface StoreState {
    settingsSync: SettingsSyncState;
  }
}

/** After so long, removals are forgotten: who has heard nothing since then takes the lists as they stand. */
export const MEMORY_MS = 60 * 86_400_000;

const createState = (): SettingsSyncState => ({
  times: {},
  unsaved: {},
  told: {},
  lackingTimes: {},
  latest: 0,
  fraction: drawFraction(),
  changedAt: 0,
  readAt: 0,
  unnamed: [],
  hasToldTimes: false,
  keepsTimes: false,
  isForgetful: false,
});

interface Noted {
  changes: OwnChanges;
  now: number;
  /** The app has concluded it from what was there: that is undone by any order that a user has given since. */
  isConclusion?: boolean;
  /** The cloud is about to take it, and the store afterwards. */
  isAhead?: boolean;
}

interface Told {
  slot: string;
  localDeviceId: string;
}

interface Forgotten {
  name: KeptName;
  id: string | number;
  former?: RecordTimes;
}

interface Received {
  name: KeptName;
  times: ListTimes;
  unsaved: UnsavedList;
  /** Whether the cloud's document lacks some of the times of a list that is saved apart. */
  lacksTimes?: boolean;
  isNews?: boolean;
}

interface Read {
  askedAt: number;
  unnamed: ListName[];
  /** Those that the cloud has. */
  devices: string[];
  hasTimes: boolean;
}

interface Sent {
  names: readonly KeptName[];
  /** `latest` when they were written. */
  latest: number;
}

/**
 * When this phone's user has last chosen something of a record that the cloud has yet to take, for the first time or
 * again; 0 if it has all. What devices report goes there with their next change.
 */
function latestUnsaved({ unsaved }: Pick<SettingsSyncState, 'unsaved'>, name: KeptName, id: string): number {
  const parts = Object.entries(ownEntry(unsaved[name] ?? {}, id) ?? {});
  return latestIn(parts.map(([part, time]) => (isChosen(keptLists[name], part) ? time : 0)));
}

export const settingsSyncSlice = createSlice({
  name: 'settingsSync',
  initialState: createState,
  reducers: {
    noteOwnChanges: {
      prepare: (changes: OwnChanges, how: Pick<Noted, 'isConclusion' | 'isAhead'> = {}) => ({
        payload: { changes, now: homeTime(), ...how },
      }),
      reducer: (state, { payload: { changes, now, isConclusion, isAhead } }: PayloadAction<Noted>) => {
        const time = nextTime(state.latest, state.fraction, now);
        state.latest = time;
        for (const name of keptNames) {
          const rules: ListRules = keptLists[name];
          for (const [id, change] of Object.entries(changes[name] ?? {})) {
            state.times[name] ??= {};
            const known = ownEntry(state.times[name], id) ?? {};
            const before = (part: string) => (part === WHOLE ? latestOf(known) : timeOf(known, part));
            const timeFor = (part: string) => (isConclusion ? before(part) + 1 : time);
            const times = timesAfter(rules, known, change, timeFor);
            if (rules.savedApart && !sameData(times, known)) state.lackingTimes[name] = time;
            state.times[name][id] = times;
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
    noteTold: (state, { payload: { slot, localDeviceId } }: PayloadAction<Told>) => {
      state.told[slot] = { ...state.told[slot], [localDeviceId]: Date.now() };
    },
    /** The cloud has taken those lists. */
    noteSaved: (state, { payload: { names, latest } }: PayloadAction<Sent>) => {
      state.changedAt = homeTime();
      if (names.includes('configuration')) {
        state.hasToldTimes = true;
        for (const name of keptNames)
          if (state.lackingTimes[name]! <= latest) delete state.lackingTimes[name];
      }
      for (const name of names)
        state.unsaved[name] = mapEntries(state.unsaved[name] ?? {}, (parts) =>
          unlessEmpty(mapEntries(parts, (time) => (time > latest ? time : undefined))),
        );
    },
    /** The cloud won't ever take them: whatever it has instead is right. */
    giveUp: (state, { payload: name }: PayloadAction<KeptName>) => {
      const time = nextTime(state.latest, state.fraction, 0);
      for (const [id, parts] of Object.entries(state.unsaved[name] ?? {})) {
        const known = state.times[name]?.[id] ?? {};
        // What was removed here, the cloud still has: for all phones it is made anew. What was made here, it never got.
        if (WHOLE in parts && isGone(known, known.removed)) known.made = time;
        else if (WHOLE in parts) known.removed = { ...known.removed, [known.made ?? 0]: time };
        for (const part of Object.keys(parts)) {
          known.parts = { ...known.parts, [part]: time };
          // No value from here has this mark.
          known.marks = { ...known.marks, [part]: '' };
        }
      }
      delete state.unsaved[name];
      state.latest = time;
      state.lackingTimes[name] = time;
    },
    /** Nobody has heard of what was noted of a record. */
    forget: (state, { payload: { name, id, former = {} } }: PayloadAction<Forgotten>) => {
      state.times[name]![id] = former;
    },
    /** What is known of a list after it was joined with one from elsewhere. */
    noteReceived: (state, { payload }: PayloadAction<Received>) => {
      const { name, times, unsaved, lacksTimes, isNews } = payload;
      state.times[name] = times;
      state.unsaved[name] = unsaved;
      state.latest = latestIn([state.latest, ...Object.values(times).map(latestOf)]);
      if (isNews) state.changedAt = homeTime();
      if (lacksTimes) state.lackingTimes[name] ??= state.latest;
      else delete state.lackingTimes[name];
    },
    /** The cloud was asked at that time. */
    noteRead: (state, { payload: { askedAt, unnamed, devices, hasTimes } }: PayloadAction<Read>) => {
      const isEarly = ageOf(state.changedAt, homeTime(askedAt)) < getReadLag();
      // What the cloud has taken once and lacks now, somebody has removed. Of a device that it has, this phone alone may
      // know what that has yet to be told.
      if (state.readAt > 0 && ageOf(state.readAt, askedAt) > MEMORY_MS)
        for (const name of keptNames)
          state.times[name] = mapEntries(state.times[name] ?? {}, (times, id) =>
            latestUnsaved(state, name, id) > 0 || (name === 'devices' && devices.includes(id))
              ? times
              : undefined,
          );
      // The next answer may be from before it had any.
      if (hasTimes && !state.hasToldTimes) state.changedAt = homeTime();
      state.hasToldTimes ||= hasTimes;
      state.keepsTimes ||= hasTimes;
      if (hasTimes || !isEarly) state.isForgetful = !hasTimes && state.hasToldTimes;
      state.readAt = askedAt;
      state.unnamed = unnamed;
    },
  },
  extraReducers: (builder) => builder.addCase(accountActions.logout, createState),
});

export const settingsSyncActions = settingsSyncSlice.actions;

type WithSync = Pick<StoreState, 'settingsSync'>;

export const getSettingsSync = (state: WithSync): SettingsSyncState => state.settingsSync;

/** When users have last chosen something in those lists that the cloud has yet to take; 0 if it has all. */
export const getLatestUnsaved = ({ settingsSync }: WithSync, names: readonly KeptName[]): number =>
  latestIn(
    names.flatMap((name) =>
      Object.keys(settingsSync.unsaved[name] ?? {}).map((id) => latestUnsaved(settingsSync, name, id)),
    ),
  );

export const hasUnsavedChanges = (state: WithSync, names: readonly KeptName[]): boolean =>
  getLatestUnsaved(state, names) > 0;

/** Whether the cloud has yet to take what this phone knows of the record. */
export const isUnsavedHere = ({ settingsSync }: WithSync, name: KeptName, id: string): boolean =>
  latestUnsaved(settingsSync, name, id) > 0;

/** When users have changed a record last: devices may report for ever. */
export const latestChoice = (rules: ListRules, { parts = {}, ...times }: RecordTimes): number =>
  latestOf({
    ...times,
    parts: mapEntries(parts, (time, part) => (isChosen(rules, part) ? time : undefined)),
  });

/** Who changed a record so lately that some may not have heard of it: as this phone knows, or by those times. */
export function findLateChanges(
  { settingsSync }: WithSync,
  name: KeptName,
  times = settingsSync.times[name] ?? {},
): Record<'own' | 'others', string[]> {
  const { latest, fraction } = settingsSync;
  const now = Math.max(latest, homeTime());
  const timeOfChange = (id: string) => latestChoice(keptLists[name], times[id]!);
  const late = Object.keys(times).filter((id) => now - timeOfChange(id) < getLookAge());
  const isOwn = (id: string) => isTimeOf(fraction, timeOfChange(id));
  return { own: late.filter(isOwn), others: late.filter((id) => !isOwn(id)) };
}

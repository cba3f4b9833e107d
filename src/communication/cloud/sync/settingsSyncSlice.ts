import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { accountActions } from '#/core/account/accountSlice';
import {
  getRandomFraction,
  isTimeOf,
  type ListTimes,
  latestIn,
  latestOf,
  nextTime,
  type RecordTimes,
  timeOf,
  wasRemoved,
} from '#/core/changeTimes';
import { cloudTime } from '#/core/cloudTime';
import { isDeepEqual } from '#/core/isDeepEqual';
import { mapEntries, unlessEmpty } from '#/core/mapEntries';
import { ownEntry } from '#/core/ownEntry';
import type { StoreState } from '#/core/store/storeAccess';
import { ageOf } from '#/core/time';
import {
  isUserField,
  type ListName,
  type ListRules,
  type SyncedListName,
  syncedListNames,
  syncedLists,
  type Times,
  WHOLE,
} from '../document/homeLists';
import { type OwnChanges, timesAfter } from './ownChanges';
import { getReadLag, getSettlingTime } from './readLag';

/**
 * The changes in one list that the cloud lacks. Maps the record's id and the changed part to the time of the change.
 */
export type UnsavedList = Record<string, Record<string, number>>;

export interface SettingsSyncState {
  /** When each record was last changed, on any phone. */
  times: Times;
  unsaved: Partial<Record<SyncedListName, UnsavedList>>;
  /**
   * When this phone last sent a command to store or delete a routine, by the ids of the routine and the device. This is
   * the phone's own time, because the cloud time may not be known yet.
   */
  told: Record<string, Record<string, number>>;
  /** For each list that is saved separately, the latest change time that the cloud's settings document lacks. */
  lackingTimes: Partial<Record<SyncedListName, number>>;
  /** The latest change time that this phone has seen. */
  latest: number;
  /** The fraction of a millisecond that all timestamps from this phone have in common (`changeTimes.ts`). */
  fraction: number;
  /**
   * When this phone last saved or received a change. For some seconds after that, the cloud's answers may not contain
   * the change. This is cloud time, because the phone's clock may be changed in the meantime.
   */
  changedAt: number;
  /** When the last successful request for the home was sent to the cloud, or 0 if there was none. */
  readAt: number;
  /** Lists that were missing from the cloud's last answer. */
  unnamed: ListName[];
  /** Whether the cloud has had change times before. An answer without any then means that the cloud has lost them. */
  hasToldTimes: boolean;
  /** Whether the cloud has ever returned change times. */
  keepsTimes: boolean;
  /** Whether the cloud's last answer lacked the change times that the cloud should have. */
  isForgetful: boolean;
}

declare module '#/core/store/storeAccess' {
  interface StoreState {
    settingsSync: SettingsSyncState;
  }
}

/** How long removals are remembered. A phone that was offline for longer uses the cloud's lists as they are. */
export const MEMORY_MS = 60 * 86_400_000;

const createState = (): SettingsSyncState => ({
  times: {},
  unsaved: {},
  told: {},
  lackingTimes: {},
  latest: 0,
  fraction: getRandomFraction(),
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
  /**
   * Whether the app has derived the change from existing data. Such a change is dated just after that data, so that it
   * never wins over a newer change by a user.
   */
  isDerived?: boolean;
  /** Whether the change is saved in the cloud first, and then put into the store. */
  isAhead?: boolean;
}

interface SlotWrite {
  slot: string;
  localDeviceId: string;
}

interface Forgotten {
  name: SyncedListName;
  id: string | number;
  former?: RecordTimes;
}

interface Received {
  name: SyncedListName;
  times: ListTimes;
  unsaved: UnsavedList;
  /** Whether the cloud's settings document lacks some change times of this list. */
  lacksTimes?: boolean;
  isFromPhone?: boolean;
}

interface Read {
  requestedAt: number;
  unnamed: ListName[];
  /** The ids of the devices that the cloud has. */
  devices: string[];
  hasTimes: boolean;
}

interface Sent {
  names: readonly SyncedListName[];
  /** The value of `latest` when the lists were written. */
  latest: number;
}

/**
 * Returns the time of the user's latest unsaved change to a record, or 0 if there is none. This includes saved changes
 * that the cloud has lost. Ignores values that devices report, because they are uploaded with the user's next change.
 */
function latestUnsaved(
  { unsaved }: Pick<SettingsSyncState, 'unsaved'>,
  name: SyncedListName,
  id: string,
): number {
  const parts = Object.entries(ownEntry(unsaved[name] ?? {}, id) ?? {});
  return latestIn(parts.map(([part, time]) => (isUserField(syncedLists[name], part) ? time : 0)));
}

export const settingsSyncSlice = createSlice({
  name: 'settingsSync',
  initialState: createState,
  reducers: {
    noteOwnChanges: {
      prepare: (changes: OwnChanges, how: Pick<Noted, 'isDerived' | 'isAhead'> = {}) => ({
        payload: { changes, now: cloudTime(), ...how },
      }),
      reducer: (state, { payload: { changes, now, isDerived, isAhead } }: PayloadAction<Noted>) => {
        const time = nextTime(state.latest, state.fraction, now);
        state.latest = time;
        for (const name of syncedListNames) {
          const rules: ListRules = syncedLists[name];
          for (const [id, change] of Object.entries(changes[name] ?? {})) {
            state.times[name] ??= {};
            const known = ownEntry(state.times[name], id) ?? {};
            const before = (part: string) => (part === WHOLE ? latestOf(known) : timeOf(known, part));
            const timeFor = (part: string) => (isDerived ? before(part) + 1 : time);
            const times = timesAfter(rules, known, change, timeFor);
            if (rules.savedSeparately && !isDeepEqual(times, known)) state.lackingTimes[name] = time;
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
    noteSlotWritten: (state, { payload: { slot, localDeviceId } }: PayloadAction<SlotWrite>) => {
      state.told[slot] = { ...state.told[slot], [localDeviceId]: Date.now() };
    },
    noteSaved: (state, { payload: { names, latest } }: PayloadAction<Sent>) => {
      state.changedAt = cloudTime();
      if (names.includes('configuration')) {
        state.hasToldTimes = true;
        for (const name of syncedListNames)
          if (state.lackingTimes[name]! <= latest) delete state.lackingTimes[name];
      }
      for (const name of names)
        state.unsaved[name] = mapEntries(state.unsaved[name] ?? {}, (parts) =>
          unlessEmpty(mapEntries(parts, (time) => (time > latest ? time : undefined))),
        );
    },
    /** Discards this phone's unsaved changes to a list, because the cloud will never accept them. */
    giveUp: (state, { payload: name }: PayloadAction<SyncedListName>) => {
      const time = nextTime(state.latest, state.fraction, 0);
      for (const [id, parts] of Object.entries(state.unsaved[name] ?? {})) {
        const known = state.times[name]?.[id] ?? {};
        // The phone returns to the cloud's version. A record that was removed here comes back, so it gets a new
        // creation time. A record that was created here disappears, so it gets a tombstone.
        if (WHOLE in parts && wasRemoved(known, known.removed)) known.made = time;
        else if (WHOLE in parts) known.removed = { ...known.removed, [known.made ?? 0]: time };
        for (const part of Object.keys(parts)) {
          known.parts = { ...known.parts, [part]: time };
          // An empty hash matches none of this phone's values, so the cloud's version wins.
          known.marks = { ...known.marks, [part]: '' };
        }
      }
      delete state.unsaved[name];
      state.latest = time;
      state.lackingTimes[name] = time;
    },
    /** Undoes the change times of a change that the cloud has refused. No other phone must have received the change. */
    forget: (state, { payload: { name, id, former = {} } }: PayloadAction<Forgotten>) => {
      state.times[name]![id] = former;
    },
    /** Stores the result of a merge with a list from the cloud or another phone. */
    noteReceived: (state, { payload }: PayloadAction<Received>) => {
      const { name, times, unsaved, lacksTimes, isFromPhone } = payload;
      state.times[name] = times;
      state.unsaved[name] = unsaved;
      state.latest = latestIn([state.latest, ...Object.values(times).map(latestOf)]);
      if (isFromPhone) state.changedAt = cloudTime();
      if (lacksTimes) state.lackingTimes[name] ??= state.latest;
      else delete state.lackingTimes[name];
    },
    /** Notes that the home was read from the cloud. */
    noteRead: (state, { payload: { requestedAt, unnamed, devices, hasTimes } }: PayloadAction<Read>) => {
      const isEarly = ageOf(state.changedAt, cloudTime(requestedAt)) < getReadLag();
      // If this phone was offline for longer than removals are remembered, it uses the cloud's lists as they are. So it
      // drops the times of all records without unsaved changes. Devices that the cloud still has keep their times,
      // because only this phone may know which routines have yet to be sent to them.
      if (state.readAt > 0 && ageOf(state.readAt, requestedAt) > MEMORY_MS)
        for (const name of syncedListNames)
          state.times[name] = mapEntries(state.times[name] ?? {}, (times, id) =>
            latestUnsaved(state, name, id) > 0 || (name === 'devices' && devices.includes(id))
              ? times
              : undefined,
          );
      // The cloud has only just got times, so its next answer may still come without them.
      if (hasTimes && !state.hasToldTimes) state.changedAt = cloudTime();
      state.hasToldTimes ||= hasTimes;
      state.keepsTimes ||= hasTimes;
      if (hasTimes || !isEarly) state.isForgetful = !hasTimes && state.hasToldTimes;
      state.readAt = requestedAt;
      state.unnamed = unnamed;
    },
  },
  extraReducers: (builder) => builder.addCase(accountActions.logout, createState),
});

export const settingsSyncActions = settingsSyncSlice.actions;

type WithSync = Pick<StoreState, 'settingsSync'>;

export const getSettingsSync = (state: WithSync): SettingsSyncState => state.settingsSync;

/** Returns when a user made the latest change in these lists that the cloud lacks, or 0 if it lacks none. */
export const getLatestUnsaved = ({ settingsSync }: WithSync, names: readonly SyncedListName[]): number =>
  latestIn(
    names.flatMap((name) =>
      Object.keys(settingsSync.unsaved[name] ?? {}).map((id) => latestUnsaved(settingsSync, name, id)),
    ),
  );

export const hasUnsavedChanges = (state: WithSync, names: readonly SyncedListName[]): boolean =>
  getLatestUnsaved(state, names) > 0;

/** Whether this phone knows a change of the record that the cloud lacks. */
export const isUnsavedHere = ({ settingsSync }: WithSync, name: SyncedListName, id: string): boolean =>
  latestUnsaved(settingsSync, name, id) > 0;

/**
 * Returns when a user last changed a record. Values that devices report don't count: they may change so often that the
 * record would always seem to have just been changed.
 */
export const latestUserChange = (rules: ListRules, { parts = {}, ...times }: RecordTimes): number =>
  latestOf({
    ...times,
    parts: mapEntries(parts, (time, part) => (isUserField(rules, part) ? time : undefined)),
  });

/**
 * Returns the records that were changed so recently that some phones may not know it yet, separately for changes on
 * this phone and on others. By default, this uses the times that this phone knows.
 */
export function findRecentChanges(
  { settingsSync }: WithSync,
  name: SyncedListName,
  times = settingsSync.times[name] ?? {},
): Record<'own' | 'others', string[]> {
  const { latest, fraction } = settingsSync;
  const now = Math.max(latest, cloudTime());
  const timeOfChange = (id: string) => latestUserChange(syncedLists[name], times[id]!);
  const late = Object.keys(times).filter((id) => now - timeOfChange(id) < getSettlingTime());
  const isOwn = (id: string) => isTimeOf(fraction, timeOfChange(id));
  return { own: late.filter(isOwn), others: late.filter((id) => !isOwn(id)) };
}

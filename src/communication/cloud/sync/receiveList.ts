import { type ListTimes, latestIn, latestOf, type RecordTimes, wasRemoved } from '#/core/changeTimes';
import { cloudTime } from '#/core/cloudTime';
import { isDeepEqual } from '#/core/isDeepEqual';
import { mapEntries, unlessEmpty } from '#/core/mapEntries';
import { ownEntry } from '#/core/ownEntry';
import { dispatch, getState } from '#/core/store/storeAccess';
import { ageOf } from '#/core/time';
import {
  byId,
  isUserField,
  type ListRules,
  type SyncedListName,
  syncedLists,
  WHOLE,
} from '../document/homeLists';
import { type MergedList, mergeRecords } from './mergeRecords';
import { getReadLag } from './readLag';
import {
  getSettingsSync,
  latestUserChange,
  MEMORY_MS,
  settingsSyncActions,
  type UnsavedList,
} from './settingsSyncSlice';

/** Returns the ids of the records that differ. */
export function findChanged(
  name: SyncedListName,
  before: readonly object[],
  after: readonly object[],
): string[] {
  const [old, now] = [byId(name, before), byId(name, after)];
  return [...new Set([...old.keys(), ...now.keys()])].filter((id) => !isDeepEqual(old.get(id), now.get(id)));
}

/** When a list was requested from the cloud, or undefined if another phone has sent it. */
export type RequestedAt = number | undefined;

/** Drops old tombstones, and all old times of a record that no longer exists. */
function withoutOldTimes({ removed = {}, ...times }: RecordTimes, isThere: boolean): RecordTimes | undefined {
  const isOld = (time: number) => cloudTime() - time > MEMORY_MS;
  const left = unlessEmpty(mapEntries(removed, (time) => (isOld(time) ? undefined : time)));
  return unlessEmpty({
    ...((isThere || !isOld(latestOf(times))) && times),
    ...(left && { removed: left }),
  });
}

/**
 * Returns substitutes for the change times that the cloud's answer lacks. They equal this phone's times, so that the
 * cloud's version wins, because it may be newer. Unsaved changes get no time, so that this phone's version wins.
 */
const timesWithout = (times: ListTimes, unsaved: UnsavedList): ListTimes =>
  mapEntries(times, (record, id) => {
    const open = ownEntry(unsaved, id) ?? {};
    if (WHOLE in open) return undefined;
    const parts = mapEntries(record.parts ?? {}, (time, part) => (part in open ? undefined : time));
    return { ...record, parts };
  });

/**
 * Gives records a new creation time if the list contains them although their times say that they were removed. A client
 * that saves no change times has then created another record with the same id.
 */
const withRemade = (times: ListTimes, list: ReadonlyMap<string, object>): ListTimes =>
  mapEntries(times, (record, id) =>
    list.has(id) && wasRemoved(record, record.removed) ? { ...record, made: latestOf(record) + 1 } : record,
  );

/**
 * How often the cloud lacked a change that it had accepted, by change time. Some clouds alter a value when they store
 * it, so without a limit, the phone would save it again for ever.
 */
const misses = new Map<number, number>();
const MOST_MISSES = 5;

function countMiss(time: number): number {
  const count = (misses.get(time) ?? 0) + 1;
  misses.set(time, count);
  return count;
}

interface ReceivedList<R> {
  /** Missing if only the times have arrived. */
  theirs?: readonly R[];
  mine: readonly R[];
  /** Missing if only the records have arrived. */
  times?: ListTimes;
  requestedAt: RequestedAt;
}

/** Returns the changes that have to be saved in the cloud, including saved ones that the cloud has lost. */
const findOpen = (
  rules: ListRules,
  { newerHere, times }: MergedList<object>,
  unsaved: UnsavedList,
  isEarly: boolean,
): UnsavedList =>
  mapEntries(newerHere, (parts, id) => {
    const known = ownEntry(unsaved, id) ?? {};
    const open = mapEntries(known, (time, part) => (parts.includes(part) ? time : undefined));
    const missing = parts.filter((part) => !(part in known) && isUserField(rules, part));
    const time = latestUserChange(rules, times[id]!);
    if (!isEarly && missing.length > 0 && countMiss(time) <= MOST_MISSES)
      for (const part of missing) open[part] = time;
    return unlessEmpty(open);
  });

/** Whether the cloud's settings document lacks some times of a list that is saved separately. */
function lacksTimes(
  merged: ListTimes,
  receivedTimes: ListTimes,
  didBefore: boolean,
  isEarly: boolean,
): boolean {
  const lacking = Object.entries(merged).flatMap(([id, times]) =>
    isDeepEqual(times, receivedTimes[id] ?? {}) ? [] : latestOf(times),
  );
  return lacking.length > 0 && (didBefore || (!isEarly && countMiss(latestIn(lacking)) <= MOST_MISSES));
}

/** Merges a list from the cloud or another phone with this phone's, and records what the cloud still lacks. */
export function receiveList<R extends object>(name: SyncedListName, list: ReceivedList<R>): MergedList<R> {
  const { theirs = list.mine, mine, requestedAt } = list;
  const rules: ListRules = syncedLists[name];
  const state = getSettingsSync(getState());
  const [times, unsaved] = [state.times[name] ?? {}, state.unsaved[name] ?? {}];
  const isFromPhone = requestedAt === undefined;
  // Right after a change, the cloud's answer may not contain it yet.
  const isEarly = ageOf(state.changedAt, cloudTime(requestedAt)) < getReadLag();

  // Whether the cloud should have sent times with the list, but has sent none.
  const isTimeless = state.isForgetful && !isEarly && !isFromPhone;
  const comparesMarks = Boolean(rules.savedSeparately) && !isTimeless;
  const reportedTimes = isTimeless ? timesWithout(times, unsaved) : (list.times ?? {});
  const receivedTimes = comparesMarks ? reportedTimes : withRemade(reportedTimes, byId(name, theirs));

  const { fraction } = state;
  const merged = mergeRecords(name, {
    theirs,
    mine,
    times,
    receivedTimes,
    unsaved,
    comparesMarks,
    isFromPhone,
    fraction,
  });

  // Only the cloud's own list shows what the cloud lacks.
  const open = list.theirs && !isFromPhone ? findOpen(rules, merged, unsaved, isEarly) : unsaved;
  const tellsTimes = list.times && comparesMarks && !isFromPhone;
  const there = byId(name, merged.records);
  const before = { times, unsaved, lacksTimes: name in state.lackingTimes };
  const after = {
    // Drops old times, except those of changes that the cloud doesn't have yet.
    times: mapEntries(merged.times, (record, id) =>
      ownEntry(open, id) ? record : withoutOldTimes(record, there.has(id)),
    ),
    unsaved: open,
    lacksTimes: tellsTimes
      ? lacksTimes(merged.times, receivedTimes, before.lacksTimes, isEarly)
      : before.lacksTimes,
  };
  if (!isDeepEqual(before, after))
    dispatch(settingsSyncActions.noteReceived({ name, isFromPhone, ...after }));
  return merged;
}

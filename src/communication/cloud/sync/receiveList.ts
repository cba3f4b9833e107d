import { isGone, type ListTimes, latestIn, latestOf, type RecordTimes } from '#/core/changeTimes';
import { homeTime } from '#/core/homeTime';
import { mapEntries, unlessEmpty } from '#/core/mapEntries';
import { ownEntry } from '#/core/ownEntry';
import { sameData } from '#/core/sameData';
import { dispatch, getState } from '#/core/store/storeAccess';
import { ageOf } from '#/core/time';
import { byId, isChosen, type KeptName, keptLists, type ListRules, WHOLE } from '../document/homeLists';
import { type Joined, joinRecords } from './joinRecords';
import { getReadLag } from './readLag';
import {
  getSettingsSync,
  latestChoice,
  MEMORY_MS,
  settingsSyncActions,
  type UnsavedList,
} from './settingsSyncSlice';

/** The ids of the records that differ. */
export function findChanged(name: KeptName, before: readonly object[], after: readonly object[]): string[] {
  const [old, now] = [byId(name, before), byId(name, after)];
  return [...new Set([...old.keys(), ...now.keys()])].filter((id) => !sameData(old.get(id), now.get(id)));
}

/** Tells when the cloud was asked for a list; nothing for one that another phone has told. */
export type AskedAt = number | undefined;

/** What is still worth knowing of a record that is not there. */
function withoutOld({ removed = {}, ...times }: RecordTimes, isThere: boolean): RecordTimes | undefined {
  const isOld = (time: number) => homeTime() - time > MEMORY_MS;
  const left = unlessEmpty(mapEntries(removed, (time) => (isOld(time) ? undefined : time)));
  return unlessEmpty({
    ...((isThere || !isOld(latestOf(times))) && times),
    ...(left && { removed: left }),
  });
}

/** The times of a list that comes without any: the cloud has what it has taken, and somebody may have gone on from there. */
const timesWithout = (times: ListTimes, unsaved: UnsavedList): ListTimes =>
  mapEntries(times, (record, id) => {
    const open = ownEntry(unsaved, id) ?? {};
    if (WHOLE in open) return undefined;
    const parts = mapEntries(record.parts ?? {}, (time, part) => (part in open ? undefined : time));
    return { ...record, parts };
  });

/** Where a list holds a record that it calls removed, somebody who knows no times has made another one with its id. */
const withRemade = (times: ListTimes, list: ReadonlyMap<string, object>): ListTimes =>
  mapEntries(times, (record, id) =>
    list.has(id) && isGone(record, record.removed) ? { ...record, made: latestOf(record) + 1 } : record,
  );

/**
 * How often a change was found missing that the cloud had taken, by its time. Some clouds write a value otherwise than
 * they got it: whoever saved that again each time would never end.
 */
const misses = new Map<number, number>();
const MOST_MISSES = 5;

function countMiss(time: number): number {
  const count = (misses.get(time) ?? 0) + 1;
  misses.set(time, count);
  return count;
}

interface Given<R> {
  /** Nothing if only its times are told. */
  theirs?: readonly R[];
  mine: readonly R[];
  /** Nothing if they have come before. */
  times?: ListTimes;
  askedAt: AskedAt;
}

/** Of what another list lacks, that which the cloud is to get, for the first time or again. */
const findOpen = (
  rules: ListRules,
  { lacking, times }: Joined<object>,
  unsaved: UnsavedList,
  isEarly: boolean,
): UnsavedList =>
  mapEntries(lacking, (parts, id) => {
    const known = ownEntry(unsaved, id) ?? {};
    const open = mapEntries(known, (time, part) => (parts.includes(part) ? time : undefined));
    const missing = parts.filter((part) => !(part in known) && isChosen(rules, part));
    const time = latestChoice(rules, times[id]!);
    if (!isEarly && missing.length > 0 && countMiss(time) <= MOST_MISSES)
      for (const part of missing) open[part] = time;
    return unlessEmpty(open);
  });

/** Whether the document in the cloud has yet to tell some times of a list that is saved apart from it. */
function lacksTimes(joined: ListTimes, given: ListTimes, didBefore: boolean, isEarly: boolean): boolean {
  const lacking = Object.entries(joined).flatMap(([id, times]) =>
    sameData(times, given[id] ?? {}) ? [] : latestOf(times),
  );
  return lacking.length > 0 && (didBefore || (!isEarly && countMiss(latestIn(lacking)) <= MOST_MISSES));
}

/** Takes a list from elsewhere. Answers it as it stands on this phone from now on, and notes what the cloud has yet to get. */
export function receiveList<R extends object>(name: KeptName, list: Given<R>): Joined<R> {
  const { theirs = list.mine, mine, askedAt } = list;
  const rules: ListRules = keptLists[name];
  const state = getSettingsSync(getState());
  const [times, unsaved] = [state.times[name] ?? {}, state.unsaved[name] ?? {}];
  const isNews = askedAt === undefined;
  // So early, the cloud may not know what has just been changed.
  const isEarly = ageOf(state.changedAt, homeTime(askedAt)) < getReadLag();

  // When the other list was changed, as far as it says.
  const isTimeless = state.isForgetful && !isEarly && !isNews;
  const isByMarks = Boolean(rules.savedApart) && !isTimeless;
  const told = isTimeless ? timesWithout(times, unsaved) : (list.times ?? {});
  const given = isByMarks ? told : withRemade(told, byId(name, theirs));

  const { fraction } = state;
  const joined = joinRecords(name, { theirs, mine, times, given, unsaved, isByMarks, isNews, fraction });

  // Only the cloud's own list tells what it lacks.
  const open = list.theirs && !isNews ? findOpen(rules, joined, unsaved, isEarly) : unsaved;
  const tellsTimes = list.times && isByMarks && !isNews;
  const there = byId(name, joined.records);
  const before = { times, unsaved, lacksTimes: name in state.lackingTimes };
  const after = {
    // What the cloud has yet to get may wait for longer than anybody else remembers it.
    times: mapEntries(joined.times, (record, id) =>
      ownEntry(open, id) ? record : withoutOld(record, there.has(id)),
    ),
    unsaved: open,
    lacksTimes: tellsTimes ? lacksTimes(joined.times, given, before.lacksTimes, isEarly) : before.lacksTimes,
  };
  if (!sameData(before, after)) dispatch(settingsSyncActions.noteReceived({ name, isNews, ...after }));
  return joined;
}

import { isGone, type ListTimes, latestOf, type RecordTimes, timeOf } from '#/core/changeTimes';
import { ownEntry } from '#/core/ownEntry';
import { sameData } from '#/core/sameData';
import { dispatch, getState } from '#/core/store/storeAccess';
import { ageOf } from '#/core/time';
import {
  byId,
  homeLists,
  isChosen,
  type KeptName,
  keptLists,
  type ListName,
  type ListRules,
} from '../document/homeLists';
import { idsKeptAside } from '../document/settingsRecords';
import { joinRecords, startedAt } from './joinRecords';
import { WHOLE } from './ownChanges';
import { getReadLag } from './readLag';
import {
  findLateChanges,
  getSettingsSync,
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
  const isOld = (time: number) => Date.now() - time > MEMORY_MS;
  const left = Object.entries(removed).filter(([, time]) => !isOld(time));
  const known = {
    ...((isThere || !isOld(latestOf(times))) && times),
    ...(left.length > 0 && { removed: Object.fromEntries(left) }),
  };
  return Object.keys(known).length > 0 ? known : undefined;
}

function mapRecords<T, U>(
  records: Record<string, T>,
  map: (record: T, id: string) => U | undefined,
): Record<string, U> {
  const entries = Object.entries(records).flatMap(([id, record]) => {
    const found = map(record, id);
    return found === undefined ? [] : [[id, found] as const];
  });
  return Object.fromEntries(entries);
}

/** The times of a list that comes without any: the cloud has what it has taken, and somebody may have gone on from there. */
const timesWithout = (
  times: ListTimes,
  unsaved: UnsavedList,
  there: ReadonlyMap<string, object>,
): ListTimes =>
  mapRecords(times, (record, id) => {
    const open = ownEntry(unsaved, id) ?? {};
    if (WHOLE in open) return undefined;
    if (there.has(id) && isGone(record, record.removed)) return { ...record, made: latestOf(record) + 1 };
    const parts = Object.entries(record.parts ?? {}).filter(([part]) => !(part in open));
    return { ...record, parts: Object.fromEntries(parts) };
  });

/** A cloud may write some values in a form of its own. It is told so often what they were, before that counts. */
const MOST_ATTEMPTS = 3;
const insisted = new Map<string, number>();

interface Given<R> {
  /** Nothing if only its times are told. */
  theirs?: readonly R[];
  mine: readonly R[];
  /** Nothing if they have come before. */
  times?: ListTimes;
  askedAt: AskedAt;
}

interface Received<R> {
  records: R[];
  /** Records of this phone whose numbers belong to others: they want to be moved. */
  displaced: R[];
  /** The records that are as this phone says, although others may have told devices something else. */
  contested: string[];
}

/** The list as it stands on this phone from now on, and what devices have to hear of it. */
export function receiveList<R extends object>(name: KeptName, list: Given<R>): Received<R> {
  const { theirs = list.mine, mine, askedAt } = list;
  const state = getSettingsSync(getState());
  const rules: ListRules = keptLists[name];
  const [times, unsaved] = [state.times[name] ?? {}, state.unsaved[name] ?? {}];
  const isNews = askedAt === undefined;
  // So early, the cloud may not know what has just been changed.
  const isEarly = ageOf(state.changedAt, askedAt) < getReadLag();
  const isTimeless = state.isForgetful && !isEarly && !isNews;
  const given = isTimeless ? timesWithout(times, unsaved, byId(name, theirs)) : (list.times ?? {});
  const isByMarks = Boolean(rules.savedApart) && !isTimeless;
  const { fraction } = state;
  const keyOf = (id: string, part: string) =>
    `${name}/${id}/${part} ${timeOf(ownEntry(times, id) ?? {}, part)}`;
  const joined = joinRecords(name, {
    ...{ theirs, mine, times, given, isByMarks, isNews, fraction },
    findUntimed: (id) =>
      Object.keys(ownEntry(unsaved, id) ?? {}).filter((part) => rules.untimed?.includes(part)),
    isGivenUp: (id, part) => (insisted.get(keyOf(id, part)) ?? 0) >= MOST_ATTEMPTS,
  });

  if (isByMarks && list.theirs && !isNews && !isEarly)
    for (const [id, parts] of Object.entries(joined.lacking))
      for (const part of parts) insisted.set(keyOf(id, part), (insisted.get(keyOf(id, part)) ?? 0) + 1);

  const there = byId(name, joined.records);
  // One that only a newer app can read is there all the same.
  const hidden = new Set(name in homeLists ? idsKeptAside(name as ListName) : []);
  const remembered = mapRecords(joined.times, (record, id) =>
    hidden.has(id) ? (given[id] ?? times[id]) : withoutOld(record, there.has(id)),
  );
  const open = mapRecords(joined.lacking, (parts, id) => {
    const known = ownEntry(unsaved, id) ?? {};
    const isOpen = (part: string) => part in known || (!isEarly && (part === WHOLE || isChosen(rules, part)));
    const left = parts.filter(isOpen).map((part) => [part, known[part] ?? latestOf(joined.times[id]!)]);
    return left.length > 0 ? (Object.fromEntries(left) as Record<string, number>) : undefined;
  });
  // Only the cloud's own list tells what it lacks, and not too early.
  const lacksTimes = Object.entries(joined.times).some(([id, record]) => !sameData(record, given[id] ?? {}));
  const canTell = list.times && isByMarks && !isNews && !(lacksTimes && isEarly);
  const before = { times, unsaved, isUntimed: name in state.untimed };
  const after = {
    times: remembered,
    unsaved: list.theirs && !isNews ? open : unsaved,
    isUntimed: canTell ? lacksTimes : before.isUntimed,
  };
  if (!sameData(before, after)) dispatch(settingsSyncActions.noteReceived({ name, isNews, ...after }));

  const { others } = findLateChanges(getState(), given);
  // Whoever did not know of a change may have told devices otherwise, unless nobody has had the time for that.
  const hasWaited = (time: number) => time < startedAt || Date.now() - time > getReadLag();
  const isContested = (id: string): boolean =>
    others.includes(id) ||
    (isNews ? joined.lacking[id]!.includes(WHOLE) : Object.values(open[id] ?? {}).some(hasWaited));
  const contested = Object.keys(joined.lacking).filter(isContested);
  return { records: joined.records, displaced: joined.displaced, contested };
}

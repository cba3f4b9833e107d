import { ownEntry } from '#/core/ownEntry';
import { sameData } from '#/core/sameData';
import { dispatch, getState } from '#/core/store/storeAccess';
import { ageOf } from '#/core/time';
import { type ListTimes, latestOf, type RecordTimes } from './changeTimes';
import { byId, isChosen, type KeptName, keptLists } from './homeLists';
import { joinRecords } from './joinRecords';
import { WHOLE } from './ownChanges';
import { getReadLag } from './readLag';
import { findLateChanges, getSettingsSync, settingsSyncActions } from './settingsSyncSlice';

/** The same records with the same content, in whatever order. */
export function areSameRecords(name: KeptName, one: readonly object[], other: readonly object[]): boolean {
  const others = byId(name, other);
  const ones = byId(name, one);
  return ones.size === others.size && [...ones].every(([id, record]) => sameData(record, others.get(id)));
}

/** The ids of the records that differ. */
export function findChanged(name: KeptName, before: readonly object[], after: readonly object[]): string[] {
  const [old, now] = [byId(name, before), byId(name, after)];
  return [...new Set([...old.keys(), ...now.keys()])].filter((id) => !sameData(old.get(id), now.get(id)));
}

/** Tells when the cloud was asked for a list; nothing for one that another phone has told. */
export type AskedAt = number | undefined;

/** After so long, removals are forgotten: who has heard nothing since then takes the list as it stands. */
const MEMORY_MS = 60 * 86_400_000;

/** What the user did before, others may not have heard of. */
const startedAt = Date.now();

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

interface Given<R> {
  /** Nothing if only its times are told. */
  theirs: readonly R[] | undefined;
  mine: readonly R[];
  /** Nothing if whoever keeps the list knows no times. */
  times: ListTimes | undefined;
  askedAt: AskedAt;
}

interface Received<R> {
  records: R[];
  /** Records of this phone whose numbers belong to others: they want to be moved. */
  displaced: R[];
  /** The records that are as this phone says, although others may have told devices something else. */
  contested: string[];
  /** Whether the other side lacks times that this phone knows, if that can be told by now. */
  lacksTimes: boolean | undefined;
}

/** The list as it stands on this phone from now on, and what devices have to hear of it. */
export function receiveList<R extends object>(
  name: KeptName,
  { theirs, mine, times: theirTimes, askedAt }: Given<R>,
): Received<R> {
  const {
    times: allTimes,
    unsaved: allUnsaved,
    changedAt,
    readAt,
    fraction,
    hasToldTimes,
  } = getSettingsSync(getState());
  const [times, unsaved] = [allTimes[name] ?? {}, allUnsaved[name] ?? {}];
  const hasSleptLong = readAt > 0 && ageOf(readAt) > MEMORY_MS;
  /** The list may lack what has just been changed. */
  const isEarly = ageOf(changedAt, askedAt) < getReadLag();
  // Before anybody has told times, there are none yet. Later on, their absence says that nobody keeps them.
  const isUntimed = hasSleptLong || (!theirTimes && hasToldTimes && !isEarly);
  const given = isUntimed ? undefined : (theirTimes ?? {});
  const isUnsaved = (id: string, part: string) => ownEntry(ownEntry(unsaved, id) ?? {}, part) !== undefined;
  const joined = joinRecords(name, {
    ...{ theirs: theirs ?? mine, mine, times, given },
    isOwn: (id, part) => isUnsaved(id, part) || (isEarly && Object.hasOwn(times, id)),
    ...{ isNews: askedAt === undefined, fraction },
  });

  const there = byId(name, joined.records);
  const remembered = mapRecords(joined.times, (record, id) => withoutOld(record, there.has(id)));
  const isOpen = (id: string) => (part: string) =>
    isUnsaved(id, part) || (!isEarly && (part === WHOLE || isChosen(keptLists[name], part)));
  const open = mapRecords(joined.lacking, (parts, id) => {
    const left = parts.filter(isOpen(id));
    const { [id]: since = {} } = unsaved;
    const entries = left.map((part) => [part, since[part] ?? latestOf(joined.times[id]!)]);
    return left.length > 0 ? (Object.fromEntries(entries) as Record<string, number>) : undefined;
  });
  // Only the cloud's own list tells what it lacks.
  const isCloud = theirs !== undefined && askedAt !== undefined;
  if (!sameData(remembered, times) || (isCloud && !sameData(open, unsaved)))
    dispatch(
      settingsSyncActions.noteReceived({ name, times: remembered, ...(isCloud && { unsaved: open }) }),
    );

  const { others } = findLateChanges(getState(), given ?? {});
  const isContested = (id: string, parts: readonly string[]): boolean => {
    if (others.includes(id)) return true;
    const time = open[id]?.[parts[0]!];
    // Whoever did not know it may have told devices otherwise, unless nobody has had the time for that.
    return askedAt === undefined ? parts.includes(WHOLE) : time !== undefined && time < startedAt;
  };
  const lacksTimes =
    given !== undefined &&
    Object.entries(joined.times).some(([id, record]) => !sameData(record, ownEntry(given, id) ?? {}));
  return {
    records: joined.records,
    displaced: joined.displaced,
    contested: Object.keys(joined.lacking).filter((id) => isContested(id, joined.lacking[id]!)),
    lacksTimes: lacksTimes && isEarly ? undefined : lacksTimes,
  };
}

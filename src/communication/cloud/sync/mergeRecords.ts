import {
  areDifferentRecords,
  isTimeOf,
  type ListTimes,
  latestOf,
  mergeTimes,
  type RecordTimes,
  timeOf,
  wasRemoved,
} from '#/core/changeTimes';
import { ownEntry } from '#/core/ownEntry';
import { markOf, type Parts, partOfEntry, partsOf, withPart } from '#/core/recordParts';
import type { Room } from '#/devices/roomsSlice';
import {
  byId,
  isChosen,
  type ListRules,
  type SyncedListName,
  syncedLists,
  WHOLE,
} from '../document/homeLists';
import { idsKeptAside } from '../document/settingsRecords';

/*
 * Merges two versions of a list. The last write wins, separately for each part of a record. Removals leave tombstones
 * (`removed` in `changeTimes.ts`). If the times are equal or missing on both sides, the other list wins, even if the
 * record isn't in it. It makes no difference how old that list is, how often it arrives or in what order.
 *
 * - A removal identifies the record by the time at which it was created. So an edit of a removed record neither
 *   restores it nor changes a new one that has got its id.
 * - If two records have the same id, both are kept. One of them gets the next free id, from the phone that created it.
 *   The record in the cloud keeps its id, because a phone may send its own record late. In lists that are saved
 *   separately, the record that was created last keeps its id. If a device was set up twice, only the last record is
 *   kept.
 * - A list that is saved separately from its times (`savedApart`) may have been written by a phone that didn't know the
 *   latest times. So the times come with marks of the values that they belong to (`markOf`).
 */

interface Given<R> {
  theirs: readonly R[];
  mine: readonly R[];
  /** The change times that this phone knows. */
  times: ListTimes;
  /** The change times that came with `theirs`. */
  given: ListTimes;
  /**
   * Whether the latest value of a part is recognised by its hash (`marks` in `changeTimes.ts`) instead of its change
   * time. Used for lists that are saved separately from their times.
   */
  isByMarks: boolean;
  /** The changes that the cloud doesn't have yet. */
  unsaved: Record<string, object>;
  /**
   * Whether `theirs` comes from another phone. If two records have the same id, only the cloud's list shows which one
   * keeps it.
   */
  isNews: boolean;
  /** The fraction of a millisecond that all timestamps from this phone have in common (`changeTimes.ts`). */
  fraction: number;
}

export interface MergedList<R> {
  records: R[];
  times: ListTimes;
  /** By id, the parts that were changed later here than in the other list. */
  newerHere: Record<string, string[]>;
  /** Records from this phone that need a new id, because theirs belongs to another record. */
  displaced: R[];
}

/** Merges a list from the cloud or another phone (`theirs`) with this phone's version (`mine`). */
export function mergeRecords<R extends object>(name: SyncedListName, list: Given<R>): MergedList<R> {
  const [records, mine] = [byId(name, list.theirs), byId(name, list.mine)];
  // The other list may contain records that this app can't read and has set aside. Ignore this phone's copies of them,
  // or the next upload could overwrite the originals.
  for (const id of idsKeptAside(name)) mine.delete(id);
  const merged: MergedList<R> = { records: [], times: { ...list.times }, newerHere: {}, displaced: [] };
  const ids = [...records.keys(), ...mine.keys(), ...Object.keys({ ...list.times, ...list.given })];
  const rules: ListRules = syncedLists[name];
  for (const id of new Set(ids)) {
    const [my, their] = [ownEntry(list.times, id) ?? {}, ownEntry(list.given, id) ?? {}];
    const untimed = (rules.untimed ?? []).filter((part) => part in (ownEntry(list.unsaved, id) ?? {}));
    const versions = { mine: mine.get(id), theirs: records.get(id), my, their, untimed };
    const version = mergeRecord(rules, list, versions);
    if (version.record) records.set(id, version.record);
    else records.delete(id);
    merged.times[id] = version.times;
    if (version.newerHere.length > 0) merged.newerHere[id] = version.newerHere;
    if (version.displaced) merged.displaced.push(version.displaced);
  }
  if (name === 'rooms') keepLatestRoom(records as Map<string, object> as Map<string, Room>, merged.times);
  return { ...merged, records: [...records.values()] };
}

/** Everything that is known of one record, and of earlier ones with the same id. */
interface Versions<R> {
  mine: R | undefined;
  theirs: R | undefined;
  my: RecordTimes;
  their: RecordTimes;
  /** Unsaved parts whose changes have no times (`ListRules.untimed`). */
  untimed: string[];
}

interface Version<R> {
  record?: R;
  times: RecordTimes;
  newerHere: string[];
  displaced?: R;
}

/**
 * Merges this phone's version of a record with the one from the other list. A version is alive unless it was removed,
 * or its id belongs to another record.
 *
 * 1. If both versions are alive, the other list's version is used, with the parts that were changed later here.
 * 2. If only this phone's version is alive, it stays if a user's change to it is missing from the other list's times.
 * 3. If there is no such change, it is dropped without a tombstone, and comes back with any list that contains it.
 *    Either a client that knows no times has removed it, or another record has got its id and hasn't arrived yet, or
 *    the cloud has lost it.
 * 4. If this phone created the record, and another record has got its id, it is created again with a new id.
 * 5. In all other cases, the other list is right, unless it still contains a record that was removed.
 */
function mergeRecord<R extends object>(rules: ListRules, list: Given<R>, versions: Versions<R>): Version<R> {
  const { mine, theirs, my, their, untimed } = versions;
  const times = mergeRecordTimes(rules, list, versions);
  const own = ifAlive(mine, my, times);
  const other = ifAlive(theirs, rules.savedApart ? times : their, times);
  const isLatest = (record: R | undefined, part: string) =>
    record !== undefined && isMarked(times, part, partsOf(rules, record));
  const isLaterHere = (part: string): boolean =>
    list.isByMarks
      ? isLatest(own, part) && !isLatest(other, part)
      : timeOf(my, part) > (areDifferentRecords(my, their) ? 0 : timeOf(their, part));
  const later = own ? [WHOLE, ...Object.keys(my.parts ?? {})].filter(isLaterHere) : [];
  // A new record in a list that is saved separately isn't in the store before the cloud has accepted it. Until then,
  // the store may contain another record with the same id.
  const isHeld = mine && (!rules.savedApart || isAllMarked(my, partsOf(rules, mine)));

  if (own && other) {
    const newerHere = [...later, ...untimed];
    const emptied = (rules.lasting ?? []).filter((field) => !other[field as keyof R]);
    const take = (merged: R, part: string) => withPart(merged, part, partsOf(rules, own)[part]);
    return { record: [...newerHere, ...emptied].reduce(take, other), times, newerHere };
  }
  if (own && later.some((part) => isChosen(rules, part)))
    return { record: own, times, newerHere: [WHOLE, ...later] };
  if (own) return { times, newerHere: [] };

  const isDisplaced = isHeld && rules.isNumbered && !wasRemoved(my, times.removed);
  if (isDisplaced && isTimeOf(list.fraction, my.made)) {
    // Without this tombstone, the record would come back with its old number.
    const removed = { ...times.removed, [my.made!]: latestOf(times) + 1 };
    return { record: other, times: { ...times, removed }, newerHere: [], displaced: mine };
  }
  return { record: other, times, newerHere: theirs && !other ? [WHOLE] : [] };
}

/**
 * Merges all times that are known for an id. If two records have that id, the one that keeps it also keeps its times.
 */
function mergeRecordTimes<R>(
  rules: ListRules,
  { isNews }: Given<R>,
  { my, their }: Versions<R>,
): RecordTimes {
  const isLastMade = (my.made ?? 0) > (their.made ?? 0);
  const isMineKept = rules.isNumbered && !rules.savedApart ? isNews : isLastMade;
  return isMineKept ? mergeTimes(my, their) : mergeTimes(their, my);
}

/** Returns the record, unless it was removed or its id belongs to another one. */
const ifAlive = <R>(record: R | undefined, own: RecordTimes, times: RecordTimes): R | undefined =>
  wasRemoved(own, times.removed) || areDifferentRecords(own, times) ? undefined : record;

/** Whether a part still has the value that its latest change has given it. */
const isMarked = ({ marks = {} }: RecordTimes, part: string, parts: Parts): boolean =>
  ownEntry(marks, part) === markOf(part, parts[part]);

const isAllMarked = (times: RecordTimes, parts: Parts): boolean =>
  Object.keys(times.marks ?? {}).every((part) => isMarked(times, part, parts));

/** Keeps each device only in the room that it was moved to last. Its removal from the others gets that move's time. */
function keepLatestRoom(rooms: Map<string, Room>, times: ListTimes): void {
  const homes = new Map<string, { id: string; time: number }>();
  for (const { id, devices } of rooms.values())
    for (const device of devices) {
      const time = timeOf(times[id]!, partOfEntry('devices', device));
      const home = homes.get(device.localDeviceId);
      if (!home || time > home.time) homes.set(device.localDeviceId, { id, time });
    }
  for (const room of rooms.values()) {
    const left = room.devices.filter(({ localDeviceId }) => homes.get(localDeviceId)!.id !== room.id);
    if (left.length === 0) continue;
    const parts = left.map((device) => [
      partOfEntry('devices', device),
      homes.get(device.localDeviceId)!.time,
    ]);
    times[room.id] = { ...times[room.id], parts: { ...times[room.id]!.parts, ...Object.fromEntries(parts) } };
    rooms.set(room.id, { ...room, devices: room.devices.filter((device) => !left.includes(device)) });
  }
}

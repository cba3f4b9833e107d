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
  isUserField,
  type ListRules,
  type SyncedListName,
  syncedLists,
  WHOLE,
} from '../document/homeLists';
import { idsKeptAside } from '../document/settingsRecords';

/*
 * Merges two versions of a list. The last write wins, separately for each part of a record. Removals leave tombstones
 * (`removed` in `changeTimes.ts`). If the times are equal or missing on both sides, the received list wins, even if the
 * record isn't in it. It makes no difference how old the received list is, how often it arrives or in what order.
 *
 * - A removal identifies the record by the time at which it was created. So an edit of a removed record neither
 *   restores it nor changes a new one that has got its id.
 * - If two records have the same id, both are kept. One of them gets the next free id, from the phone that created it.
 *   The record in the cloud keeps its id, because a phone may send its own record late. In lists that are saved
 *   separately, the record that was created last keeps its id. If a device was set up twice, only the last record is
 *   kept.
 * - A list that is saved separately from its times (`savedSeparately`) may have been written by a phone that didn't
 *   know the latest times. So the times come with hashes of the values that they belong to (`markOf`).
 */

interface Given<R> {
  theirs: readonly R[];
  mine: readonly R[];
  /** The change times that this phone knows. */
  times: ListTimes;
  /** The change times that came with `theirs`. */
  receivedTimes: ListTimes;
  /**
   * Whether parts are compared by the hashes of their latest values (`marks` in `changeTimes.ts`) instead of their
   * change times. Used for lists that are saved separately from their times.
   */
  comparesMarks: boolean;
  /** The changes that the cloud doesn't have yet, by record and part. */
  unsaved: Record<string, object>;
  /**
   * Whether `theirs` comes from another phone. If two records have the same id, only the cloud's list shows which one
   * keeps it.
   */
  isFromPhone: boolean;
  /** The fraction of a millisecond that all timestamps from this phone have in common (`changeTimes.ts`). */
  fraction: number;
}

export interface MergedList<R> {
  records: R[];
  times: ListTimes;
  /** The parts that were changed later here than in the received list, by the id of their record. */
  newerHere: Record<string, string[]>;
  /** Records from this phone that need a new id, because the old one belongs to another record. */
  displaced: R[];
}

/** Merges a received list (`theirs`) with this phone's version (`mine`). */
export function mergeRecords<R extends object>(name: SyncedListName, list: Given<R>): MergedList<R> {
  const [records, mine] = [byId(name, list.theirs), byId(name, list.mine)];
  // The received list may contain records that this app can't read and has set aside. Ignore this phone's copies of
  // them, or the next upload could overwrite the originals.
  for (const id of idsKeptAside(name)) mine.delete(id);
  const merged: MergedList<R> = { records: [], times: { ...list.times }, newerHere: {}, displaced: [] };
  const ids = [...records.keys(), ...mine.keys(), ...Object.keys({ ...list.times, ...list.receivedTimes })];
  const rules: ListRules = syncedLists[name];
  for (const id of new Set(ids)) {
    const [myTimes, theirTimes] = [ownEntry(list.times, id) ?? {}, ownEntry(list.receivedTimes, id) ?? {}];
    const untimed = (rules.untimed ?? []).filter((part) => part in (ownEntry(list.unsaved, id) ?? {}));
    const versions = { mine: mine.get(id), theirs: records.get(id), myTimes, theirTimes, untimed };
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

/** Both versions of one record, with the change times of all records that have had its id. */
interface Versions<R> {
  mine: R | undefined;
  theirs: R | undefined;
  myTimes: RecordTimes;
  theirTimes: RecordTimes;
  /** The parts without timestamps (`ListRules.untimed`) that have unsaved changes. */
  untimed: string[];
}

interface Version<R> {
  record?: R;
  times: RecordTimes;
  newerHere: string[];
  displaced?: R;
}

/**
 * Merges this phone's version of a record with the received one. A version is alive if its record was neither removed
 * nor replaced by another record with the same id.
 *
 * 1. If both versions are alive, the received one is used, with the parts that were changed later here.
 * 2. If only this phone's version is alive, and it has a user's change that the sender didn't know yet, it is kept.
 * 3. If only this phone's version is alive, and it has no such change, it is dropped. It gets no tombstone, so any
 *    later list that contains the record restores it. The record may have been removed by a client that doesn't save
 *    change times, or lost by the cloud, or its id belongs to another record that hasn't arrived yet.
 * 4. If this phone created the record, and another record has got its id, it is created again with a new id.
 * 5. In all other cases, the received list is right, unless it still contains a record that was removed.
 */
function mergeRecord<R extends object>(rules: ListRules, list: Given<R>, versions: Versions<R>): Version<R> {
  const { mine, theirs, myTimes, theirTimes, untimed } = versions;
  const times = mergeRecordTimes(rules, list, versions);
  const own = ifAlive(mine, myTimes, times);
  const other = ifAlive(theirs, rules.savedSeparately ? times : theirTimes, times);
  const isLatest = (record: R | undefined, part: string) =>
    record !== undefined && isMarked(times, part, partsOf(rules, record));
  const isLaterHere = (part: string): boolean =>
    list.comparesMarks
      ? isLatest(own, part) && !isLatest(other, part)
      : timeOf(myTimes, part) > (areDifferentRecords(myTimes, theirTimes) ? 0 : timeOf(theirTimes, part));
  const later = own ? [WHOLE, ...Object.keys(myTimes.parts ?? {})].filter(isLaterHere) : [];
  // In lists that are saved separately, the change times of a new record are stored before the record itself. In the
  // meantime, `mine` may be an older record with the same id. Its values don't match the hashes in `myTimes.marks`.
  const isHeld = mine && (!rules.savedSeparately || isAllMarked(myTimes, partsOf(rules, mine)));

  if (own && other) {
    const newerHere = [...later, ...untimed];
    const emptied = (rules.lasting ?? []).filter((field) => !other[field as keyof R]);
    const take = (merged: R, part: string) => withPart(merged, part, partsOf(rules, own)[part]);
    return { record: [...newerHere, ...emptied].reduce(take, other), times, newerHere };
  }
  if (own && later.some((part) => isUserField(rules, part)))
    return { record: own, times, newerHere: [WHOLE, ...later] };
  if (own) return { times, newerHere: [] };

  const isDisplaced = isHeld && rules.isNumbered && !wasRemoved(myTimes, times.removed);
  if (isDisplaced && isTimeOf(list.fraction, myTimes.made)) {
    // Without this tombstone, the record would come back with its old number.
    const removed = { ...times.removed, [myTimes.made!]: latestOf(times) + 1 };
    return { record: other, times: { ...times, removed }, newerHere: [], displaced: mine };
  }
  return { record: other, times, newerHere: theirs && !other ? [WHOLE] : [] };
}

/**
 * Merges this phone's and the received change times for an id. If they belong to two different records, the result has
 * the times of the record that keeps the id.
 */
function mergeRecordTimes<R>(
  rules: ListRules,
  { isFromPhone }: Given<R>,
  { myTimes, theirTimes }: Versions<R>,
): RecordTimes {
  const isLastMade = (myTimes.made ?? 0) > (theirTimes.made ?? 0);
  const isMineKept = rules.isNumbered && !rules.savedSeparately ? isFromPhone : isLastMade;
  return isMineKept ? mergeTimes(myTimes, theirTimes) : mergeTimes(theirTimes, myTimes);
}

const ifAlive = <R>(record: R | undefined, own: RecordTimes, times: RecordTimes): R | undefined =>
  wasRemoved(own, times.removed) || areDifferentRecords(own, times) ? undefined : record;

/** Whether a part still has the value that its latest change has given it. */
const isMarked = ({ marks = {} }: RecordTimes, part: string, parts: Parts): boolean =>
  ownEntry(marks, part) === markOf(part, parts[part]);

const isAllMarked = (times: RecordTimes, parts: Parts): boolean =>
  Object.keys(times.marks ?? {}).every((part) => isMarked(times, part, parts));

/**
 * Keeps each device only in the room that it was moved to last. Its removal from all other rooms gets the time of that
 * move.
 */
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

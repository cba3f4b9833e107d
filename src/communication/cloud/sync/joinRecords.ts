import {
  areOthers,
  isGone,
  isTimeOf,
  joinTimes,
  type ListTimes,
  latestOf,
  type RecordTimes,
  timeOf,
} from '#/core/changeTimes';
import { ownEntry } from '#/core/ownEntry';
import { markOf, type Parts, partOfEntry, partsOf, withPart } from '#/core/recordParts';
import type { Room } from '#/devices/roomsSlice';
import { byId, isChosen, type KeptName, keptLists, type ListRules, WHOLE } from '../document/homeLists';
import { idsKeptAside } from '../document/settingsRecords';

/*
 * The last write wins, part by part, with tombstones: `removed` names them, and `changeTimes.ts` the times. With equal
 * times, or none on either side, the other list is right, also if it says nothing. It does not matter how old that list
 * is, how often it comes, or in what order.
 *
 * - A removal names the record by when it was made. So an edit of a removed record neither brings it back nor lands
 *   in the new one that has got its number.
 * - Two living records with one number are two. The phone that made one of them gives that the next free number. The
 *   other one is the one in the cloud, since a phone may come late with its own; of what only the cloud can make, it is
 *   the one that was made last, as with a device that was set up twice.
 * - A list that travels apart from its times (`savedApart`) may have been written by a phone that did not know the
 *   latest ones. So they name the values that they belong to.
 */

interface Given<R> {
  theirs: readonly R[];
  mine: readonly R[];
  /** What this phone knows, and what came with the other list. */
  times: ListTimes;
  given: ListTimes;
  /** By the values that the times belong to. */
  isByMarks: boolean;
  /** What the cloud has yet to take. */
  unsaved: Record<string, object>;
  /** Another phone tells it. Only the cloud's own list shows who has got a number. */
  isNews: boolean;
  /** This phone's share of a millisecond. */
  fraction: number;
}

export interface Joined<R> {
  records: R[];
  times: ListTimes;
  /** By id, the parts that the other list has otherwise although this phone's are later. */
  lacking: Record<string, string[]>;
  /** This phone's records whose number belongs to another one. */
  displaced: R[];
}

/** Another list with all that was changed later. */
export function joinRecords<R extends object>(name: KeptName, list: Given<R>): Joined<R> {
  const [records, mine] = [byId(name, list.theirs), byId(name, list.mine)];
  // What only a newer app can read is not gone.
  for (const id of idsKeptAside(name)) mine.delete(id);
  const joined: Joined<R> = { records: [], times: { ...list.times }, lacking: {}, displaced: [] };
  const ids = [...records.keys(), ...mine.keys(), ...Object.keys({ ...list.times, ...list.given })];
  const rules: ListRules = keptLists[name];
  for (const id of new Set(ids)) {
    const [my, their] = [ownEntry(list.times, id) ?? {}, ownEntry(list.given, id) ?? {}];
    const untimed = (rules.untimed ?? []).filter((part) => part in (ownEntry(list.unsaved, id) ?? {}));
    const versions = { mine: mine.get(id), theirs: records.get(id), my, their, untimed };
    const version = joinRecord(rules, list, versions);
    if (version.record) records.set(id, version.record);
    else records.delete(id);
    joined.times[id] = version.times;
    if (version.lacking.length > 0) joined.lacking[id] = version.lacking;
    if (version.displaced) joined.displaced.push(version.displaced);
  }
  if (name === 'rooms') leaveOneRoom(records as Map<string, object> as Map<string, Room>, joined.times);
  return { ...joined, records: [...records.values()] };
}

/** What is known of one record, and of others that have had its id. */
interface Versions<R> {
  mine: R | undefined;
  theirs: R | undefined;
  my: RecordTimes;
  their: RecordTimes;
  /** Parts whose times nobody knows, and which the cloud has yet to take. */
  untimed: string[];
}

interface Version<R> {
  record?: R;
  times: RecordTimes;
  lacking: string[];
  displaced?: R;
}

/**
 * What becomes of a record, which is alive unless it was removed or its number belongs to another one:
 *
 * 1. It is alive in both lists: theirs holds, with the parts that were changed later here.
 * 2. It is alive here alone, and its user has changed it later than the others know: it stays.
 * 3. It is alive here alone, and nobody has: somebody who knows no times has removed it, another one has got its number
 *    and is yet to come, or the cloud has lost it. It goes without a tombstone, and comes back with a list that has it.
 * 4. Another one has got its number, and this phone has made it: it is made anew with a number of its own.
 * 5. Otherwise the other list is right, unless it has yet to hear of a removal.
 */
function joinRecord<R extends object>(rules: ListRules, list: Given<R>, versions: Versions<R>): Version<R> {
  const { mine, theirs, my, their, untimed } = versions;
  const times = joinBothTimes(rules, list, versions);
  const own = ifAlive(mine, my, times);
  const other = ifAlive(theirs, rules.savedApart ? times : their, times);
  const isLatest = (record: R | undefined, part: string) =>
    record !== undefined && isMarked(times, part, partsOf(rules, record));
  const isLaterHere = (part: string): boolean =>
    list.isByMarks
      ? isLatest(own, part) && !isLatest(other, part)
      : timeOf(my, part) > (areOthers(my, their) ? 0 : timeOf(their, part));
  const later = own ? [WHOLE, ...Object.keys(my.parts ?? {})].filter(isLaterHere) : [];
  // What this phone is just making, its store has only when the cloud has taken it. Meanwhile it may show another one.
  const isHeld = mine && (!rules.savedApart || isAllMarked(my, partsOf(rules, mine)));

  if (own && other) {
    const lacking = [...later, ...untimed];
    const emptied = (rules.lasting ?? []).filter((field) => !other[field as keyof R]);
    const take = (joined: R, part: string) => withPart(joined, part, partsOf(rules, own)[part]);
    return { record: [...lacking, ...emptied].reduce(take, other), times, lacking };
  }
  if (own && later.some((part) => isChosen(rules, part)))
    return { record: own, times, lacking: [WHOLE, ...later] };
  if (own) return { times, lacking: [] };

  const isDisplaced = isHeld && rules.isNumbered && !isGone(my, times.removed);
  if (isDisplaced && isTimeOf(list.fraction, my.made)) {
    // It must not come back with its old number.
    const removed = { ...times.removed, [my.made!]: latestOf(times) + 1 };
    return { record: other, times: { ...times, removed }, lacking: [], displaced: mine };
  }
  return { record: other, times, lacking: theirs && !other ? [WHOLE] : [] };
}

/** All that is known of an id. If two records have it, the times are those of the one that keeps it. */
function joinBothTimes<R>(rules: ListRules, { isNews }: Given<R>, { my, their }: Versions<R>): RecordTimes {
  const isLastMade = (my.made ?? 0) > (their.made ?? 0);
  const isMineKept = rules.isNumbered && !rules.savedApart ? isNews : isLastMade;
  return isMineKept ? joinTimes(my, their) : joinTimes(their, my);
}

/** Unless it was removed, or another one has got its id. */
const ifAlive = <R>(record: R | undefined, own: RecordTimes, times: RecordTimes): R | undefined =>
  isGone(own, times.removed) || areOthers(own, times) ? undefined : record;

/** Whether those parts are what the latest change has made of them. */
const isMarked = ({ marks = {} }: RecordTimes, part: string, parts: Parts): boolean =>
  ownEntry(marks, part) === markOf(part, parts[part]);

const isAllMarked = (times: RecordTimes, parts: Parts): boolean =>
  Object.keys(times.marks ?? {}).every((part) => isMarked(times, part, parts));

/** Of two moves of a device the later one holds, and the other rooms lose it with the time of that move. */
function leaveOneRoom(rooms: Map<string, Room>, times: ListTimes): void {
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

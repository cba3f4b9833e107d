import {
  areOthers,
  asRemoved,
  isGone,
  isTimeOf,
  joinTimes,
  type ListTimes,
  type RecordTimes,
  timeOf,
} from '#/core/changeTimes';
import { ownEntry } from '#/core/ownEntry';
import { markOf, type Parts, partOfEntry, partsOf, withPart } from '#/core/recordParts';
import type { Room } from '#/devices/roomsSlice';
import { byId, isChosen, type KeptName, keptLists, type ListRules, WHOLE } from '../document/homeLists';
import { idsKeptAside } from '../document/settingsRecords';

/*
 * Part by part the later change holds (`changeTimes.ts`). With equal times, or none on either side, the other list
 * is right, also if it says nothing. It does not matter how old that list is, how often it comes, or in what order.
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
    const version = joinRecord(rules, {
      mine: mine.get(id),
      theirs: records.get(id),
      my,
      their,
      isByMarks: list.isByMarks,
      isNews: list.isNews,
      fraction: list.fraction,
      untimed: (rules.untimed ?? []).filter((part) => part in (ownEntry(list.unsaved, id) ?? {})),
    });
    if (version.record) records.set(id, version.record);
    else records.delete(id);
    joined.times[id] = version.times;
    if (version.lacking.length > 0) joined.lacking[id] = version.lacking;
    if (version.displaced) joined.displaced.push(version.displaced);
  }
  if (name === 'rooms') leaveOneRoom(records as Map<string, object> as Map<string, Room>, joined.times);
  return { ...joined, records: [...records.values()] };
}

interface Versions<R> extends Pick<Given<R>, 'isByMarks' | 'isNews' | 'fraction'> {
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

function joinRecord<R extends object>(rules: ListRules, versions: Versions<R>): Version<R> {
  const { mine, theirs, my, their, isByMarks, isNews, fraction, untimed } = versions;
  const isMaker = isTimeOf(fraction, my.made);
  // What this phone is just making, its store has only when the cloud has taken it. Meanwhile it may show another one.
  const isHeld = mine && (!rules.savedApart || isAllMarked(my, partsOf(rules, mine)));
  const isLastMade = (my.made ?? 0) > (their.made ?? 0);
  const isMineFirst = rules.isNumbered && !rules.savedApart ? isNews : isLastMade;
  const times = isMineFirst ? joinTimes(my, their) : joinTimes(their, my);
  const own = ifAlive(mine, my, times);
  const other = ifAlive(theirs, rules.savedApart ? times : their, times);
  // Most records have changed nowhere: their parts are not worth looking at.
  const held = (record: R | undefined) => partsOf(rules, record ?? {});
  const isLater = (part: string): boolean =>
    isByMarks
      ? isMarked(times, part, held(own)) && !(other && isMarked(times, part, held(other)))
      : timeOf(my, part) > (areOthers(my, their) ? 0 : timeOf(their, part));
  const later = own ? [WHOLE, ...Object.keys(my.parts ?? {})].filter(isLater) : [];

  if (own && other) {
    const parts = [...later, ...untimed];
    const record = parts.reduce((joined, part) => withPart(joined, part, held(own)[part]), other);
    return { record, times, lacking: parts };
  }
  // Somebody who knows no times has removed it, or another one has got its number and is yet to come.
  if (own && !later.some((part) => isChosen(rules, part)))
    return { times: isHeld ? asRemoved(times, times.made) : times, lacking: [] };
  // It is made anew with another number, and must not come back with the old one.
  if (isHeld && !own && rules.isNumbered && isMaker && !isGone(my, times.removed))
    return { record: other, times: asRemoved(times, my.made), lacking: [], displaced: mine };
  return { record: own ?? other, times, lacking: own || (theirs && !other) ? [WHOLE, ...later] : [] };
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

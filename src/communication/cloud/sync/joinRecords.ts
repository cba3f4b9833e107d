import { ownEntry } from '#/core/ownEntry';
import { markOf, type Parts, partOfEntry, partsOf, withPart } from '#/core/recordParts';
import type { Room } from '#/devices/roomsSlice';
import {
  areOthers,
  isGone,
  isTimeOf,
  joinTimes,
  type ListTimes,
  latestOf,
  type RecordTimes,
  timeOf,
} from './changeTimes';
import { byId, type KeptName, keptLists, type ListRules } from './homeLists';
import { WHOLE } from './ownChanges';

/*
 * Part by part the later change holds (`changeTimes.ts`). With equal times, or none on either side, the other list
 * is right, also if it says nothing. It does not matter how old that list is, how often it comes, or in what order.
 *
 * - A removal names the record by when it was made. So an edit of a removed record neither brings it back nor lands
 *   in the new one that has got its number.
 * - Two living records with one number are two. The one in the cloud keeps it, and the phone that made the other one
 *   gives that the next free one.
 * - A list that travels apart from its times (`savedApart`) may have been written by a phone that did not know the
 *   latest ones. So they name the values that they belong to.
 * - A cloud may not keep times. Then its list counts for all that it has taken from this phone.
 */

interface Given<R> {
  theirs: readonly R[];
  mine: readonly R[];
  /** What this phone knows. */
  times: ListTimes;
  /** What came with the other list; nothing if whoever keeps it knows no times. */
  given?: ListTimes;
  /** Whether a part whose time is not known is as this phone says. */
  isOwn(id: string, part: string): boolean;
  /** Another phone tells it. Only the cloud's own list shows who has got a number. */
  isNews: boolean;
  /** This phone's share of a millisecond. */
  fraction: number;
}

interface Joined<R> {
  records: R[];
  times: ListTimes;
  /** By id, the parts that the other list has otherwise although this phone's are later. */
  lacking: Record<string, string[]>;
  /** This phone's records whose number belongs to another one. */
  displaced: R[];
}

interface Version<R> {
  record?: R;
  times: RecordTimes;
  lacking: string[];
  displaced?: R;
}

/** Another list with all that was changed later. */
export function joinRecords<R extends object>(name: KeptName, list: Given<R>): Joined<R> {
  const rules: ListRules = keptLists[name];
  const [records, mine] = [byId(name, list.theirs), byId(name, list.mine)];
  const joined: Joined<R> = { records: [], times: { ...list.times }, lacking: {}, displaced: [] };
  const ids = [records, mine, list.times, list.given ?? {}].flatMap((by) =>
    by instanceof Map ? [...by.keys()] : Object.keys(by),
  );
  for (const id of new Set(ids)) {
    const versions: Versions<R> = {
      rules,
      isOwn: (part) => list.isOwn(id, part),
      mine: mine.get(id),
      theirs: records.get(id),
      my: ownEntry(list.times, id) ?? {},
      their: ownEntry(list.given ?? {}, id) ?? {},
      ...{ isNews: list.isNews, fraction: list.fraction },
    };
    const version = list.given ? joinTimed(versions) : joinUntimed(versions);
    if (version.record) records.set(id, version.record);
    else records.delete(id);
    joined.times[id] = version.times;
    if (version.lacking.length > 0) joined.lacking[id] = version.lacking;
    if (version.displaced) joined.displaced.push(version.displaced);
  }
  if (name === 'rooms') leaveOneRoom(records as Map<string, object> as Map<string, Room>, joined.times);
  return { ...joined, records: [...records.values()] };
}

interface Versions<R> {
  rules: ListRules;
  mine: R | undefined;
  theirs: R | undefined;
  my: RecordTimes;
  their: RecordTimes;
  isNews: boolean;
  fraction: number;
  isOwn(part: string): boolean;
}

/** Unless it was removed, or another one has got its id. */
const ifAlive = <R>(record: R | undefined, own: RecordTimes, times: RecordTimes): R | undefined =>
  isGone(own, times.removed) || areOthers(own, times) ? undefined : record;

function joinTimed<R extends object>(versions: Versions<R>): Version<R> {
  const { rules, mine, theirs, my, their, isNews, fraction, isOwn } = versions;
  // What this phone is just making, its store has only when the cloud has taken it.
  const isOnItsWay = !mine && isTimeOf(fraction, my.made);
  // A device that was set up twice is as it was set up last.
  const isMineFirst = rules.isNumbered ? isNews || isOnItsWay : (my.made ?? 0) > (their.made ?? 0);
  const times = isMineFirst ? joinTimes(my, their) : joinTimes(their, my);
  const own = ifAlive(mine, my, times);
  const other = ifAlive(theirs, rules.savedApart ? times : their, times);
  const [held, given] = [partsOf(rules, own ?? {}), other && partsOf(rules, other)];
  const isUntimed = (part: string): boolean => rules.untimed?.includes(part) ?? false;
  const isLater = (part: string): boolean => {
    if (isUntimed(part)) return isOwn(part);
    if (rules.savedApart) return isMarked(times, part, held) && !(given && isMarked(times, part, given));
    return timeOf(my, part) > (areOthers(my, their) ? 0 : timeOf(their, part));
  };
  const parts = [WHOLE, ...Object.keys(my.parts ?? {}), ...(rules.untimed ?? [])];
  const later = own ? parts.filter(isLater) : [];

  if (own && other) return { record: withParts(other, later, held), times, lacking: later };
  if (own && later.every(isUntimed)) return { times: asRemoved(times), lacking: [] };
  const isDisplaced =
    rules.isNumbered && mine && !own && !isGone(my, times.removed) && isTimeOf(fraction, my.made);
  return {
    record: own ?? other,
    // It is made anew with another number, and must not come back with the old one.
    times: isDisplaced ? withoutOne(times, my.made) : times,
    lacking: own || (theirs && !other) ? [WHOLE, ...later] : [],
    ...(isDisplaced && { displaced: mine }),
  };
}

/** Whether those parts are what the latest change has made of them. */
const isMarked = ({ marks = {} }: RecordTimes, part: string, parts: Parts): boolean =>
  ownEntry(marks, part) === markOf(part, parts[part]);

const withParts = <R extends object>(record: R, names: readonly string[], parts: Parts): R =>
  names.reduce((joined, part) => (part === WHOLE ? joined : withPart(joined, part, parts[part])), record);

const withoutOne = (times: RecordTimes, made = 0): RecordTimes => ({
  ...times,
  removed: { ...times.removed, [made]: latestOf(times) + 1 },
});

/** Somebody who knows no times has removed it. */
const asRemoved = (times: RecordTimes): RecordTimes =>
  latestOf(times) === 0 ? {} : { removed: withoutOne(times, times.made).removed };

function joinUntimed<R extends object>({ rules, mine, theirs, my, isOwn }: Versions<R>): Version<R> {
  if (!mine && !theirs) return { times: my, lacking: [] };
  if (!mine || !theirs) {
    if (isOwn(WHOLE)) return { record: mine, times: my, lacking: [WHOLE] };
    const former = my.removed && { removed: my.removed };
    // Somebody has made it anew.
    const isBack = theirs && isGone(my, my.removed);
    return {
      record: theirs,
      times: isBack ? { ...former, made: latestOf(my) + 1 } : { ...former },
      lacking: [],
    };
  }
  const held = partsOf(rules, mine);
  const own = Object.keys({ ...my.parts, ...held }).filter(isOwn);
  return { record: withParts(theirs, own, held), times: my, lacking: own };
}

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

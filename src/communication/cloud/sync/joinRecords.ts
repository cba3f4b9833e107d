import { ownEntry } from '#/core/ownEntry';
import { isSamePart, markOf, type Parts, partsOf, withPart } from '#/core/recordParts';
import { byId, type KeptName, keptLists, type ListRules } from './homeLists';
import type { OwnChange } from './ownChanges';

/*
 * Several phones keep one home, and the cloud knows no versions: whoever saves puts whole lists in the
 * place of the others'. A list may therefore have been written by a phone that had not heard of a
 * change, and may arrive long after it was written. So every phone stands up for what its own user did:
 *
 * - A change is safe once the cloud still holds it some time after it was saved (`settling` in
 *   `connectionTimes.ts`): by then all that was on its way has arrived. Until then no list undoes it;
 *   one that lacks it has it saved again. What a phone did not change itself, it takes from others.
 * - Two versions of a record are joined part by part (`recordParts.ts`). A part that only one phone has
 *   changed is as that phone says. Of two versions of the same part one holds everywhere, the same for
 *   every phone that compares them.
 * - A removal beats a change, and a new record beats a list that lacks it.
 * - Whoever knew a change and undid it is right. That can be seen only if he said so (`revisions.ts`);
 *   in doubt a record stays, and the user can remove it again.
 * - Devices know some records by small numbers. Of two new records with one number, one moves to the
 *   next free one. Its own phone does that, and no other.
 */

/** A change that is not safe yet. */
export interface UnsafeChange extends OwnChange {
  /** The number of the latest change, so that one made during an upload still counts as unsaved. */
  at: number;
  /** It has left this phone: others may know it. */
  isOut?: boolean;
  /** Other phones have been told and, as far as is known, still have it. */
  isTold?: boolean;
  /** When the cloud took it, by this phone's clock; absent while it has to be saved, for the first time or again. */
  savedAt?: number;
  /** How often it had to be saved again. */
  repeats?: number;
}

export type UnsafeChanges = Record<string, UnsafeChange>;

/** Then somebody insists who has never said that he knew the change, and would not give in either. */
const MOST_REPEATS = 20;
/** The same for what devices report: another phone has a later report, and neither says so. */
const MOST_REPEATED_REPORTS = 5;

export interface Move {
  from: number;
  to: number;
}

interface Given<R> {
  theirs: readonly R[];
  mine: readonly R[];
  changes?: UnsafeChanges;
  /** The list as its writer knew it before his own changes, if he said so. */
  known?: readonly R[];
  /** Whether a saved change that the list holds is safe by that. */
  isSettled?(change: UnsafeChange): boolean;
  /** Only records with numbers ask for one. */
  findFreeNumber(record: R, taken: readonly number[]): number;
}

interface Joined<R> {
  records: R[];
  /** What this phone still has to stand up for. */
  changes: UnsafeChanges;
  moves: Move[];
}

/** Nothing when it is settled one way or the other. */
type Rest = UnsafeChange | undefined;

const missing = ({ savedAt, isTold, ...change }: UnsafeChange): UnsafeChange =>
  savedAt === undefined && !isTold ? change : { ...change, repeats: (change.repeats ?? 0) + 1 };

const isOverruled = ({ repeats = 0 }: UnsafeChange, isChosen = true): boolean =>
  repeats >= (isChosen ? MOST_REPEATS : MOST_REPEATED_REPORTS);

/** Of two new records with one number, whether the first one moves. */
export const givesWay = (one: object, other: object): boolean => markOf('', one) < markOf('', other);

/** Another list with the changes of this phone that are not safe yet. */
export function joinRecords<R extends object>(
  name: KeptName,
  { theirs, mine, changes = {}, known, isSettled = () => false, findFreeNumber }: Given<R>,
): Joined<R> {
  const rules: ListRules = keptLists[name];
  const [records, mineById, knownById] = [byId(name, theirs), byId(name, mine), known && byId(name, known)];
  const left: UnsafeChanges = {};
  const moves: Move[] = [];
  const moving: [UnsafeChange, R][] = [];

  const settle = (id: string, change: UnsafeChange): Rest => {
    const [own, their, before] = [mineById.get(id), records.get(id), knownById?.get(id)];
    if (change.kind === 'removed') {
      const isBackForGood = isOverruled(change) || (knownById && !before);
      if (their && isBackForGood) return undefined;
      records.delete(id);
      return their ? missing(change) : change;
    }
    if (!own) return undefined; // gone for another reason
    if (!their) {
      if (change.kind === 'changed' || before) return undefined;
      records.set(id, own);
      return missing(change);
    }
    const isEdited = before && !isOther(rules, change, own, before);
    if (change.kind === 'new' && !isEdited && isOther(rules, change, own, their)) {
      // They can't have heard of a record that nobody was told of, so they will not move theirs.
      if (!change.isOut || givesWay(own, their)) {
        moving.push([change, own]);
        return undefined;
      }
      records.set(id, own);
      return missing(change);
    }
    const joined = joinParts(rules, change, own, their, before);
    records.set(id, joined.record);
    return joined.change;
  };

  for (const [id, change] of Object.entries(changes)) {
    const rest = settle(id, change);
    if (rest && !isSettled(rest)) left[id] = rest;
  }
  for (const [change, record] of moving) {
    const taken = [...records.keys(), ...mineById.keys()].map(Number);
    const to = findFreeNumber(record, taken);
    const from = Number(record[rules.key as keyof R]);
    records.set(String(to), { ...record, [rules.key]: to });
    left[to] = { kind: 'new', parts: {}, at: change.at };
    moves.push({ from, to });
  }
  return { records: [...records.values()], changes: left, moves };
}

/**
 * Whether the record is another one with the number of this phone's new one. One of the same name that
 * mostly says the same is no other, once this one has been saved: somebody has seen and edited it.
 */
function isOther(rules: ListRules, change: UnsafeChange, own: object, their: object): boolean {
  const { identity } = rules;
  if (!identity) return false;
  const [mine, theirs] = [partsOf(rules, own), partsOf(rules, their)];
  const telling = Object.keys(mine).filter((part) => identity.includes(part.split('+')[0]!));
  const differing = telling.filter(
    (part) =>
      !isSamePart(part, mine[part], theirs[part]) &&
      !ownEntry(change.parts, part)?.includes(markOf(part, theirs[part])),
  );
  const isKnown = change.savedAt !== undefined || change.isTold;
  const isEdited = isKnown && !differing.includes(identity[0]!) && differing.length < telling.length / 2;
  return differing.length > 0 && !isEdited;
}

function joinParts<R extends object>(
  rules: ListRules,
  change: UnsafeChange,
  own: R,
  their: R,
  before: R | undefined,
): { record: R; change: Rest } {
  const [mine, theirs, known] = [
    partsOf(rules, own),
    partsOf(rules, their),
    before && partsOf(rules, before),
  ];
  let record = their;
  let isMissing = false;
  const parts: UnsafeChange['parts'] = {};
  for (const [part, marks] of Object.entries(change.parts)) {
    const isSame = isSamePart(part, mine[part], theirs[part]);
    if (!isSame && !holds(rules, change, part, marks, mine, theirs, known)) continue;
    parts[part] = marks;
    if (isSame) continue;
    record = withPart(record, part, mine[part]);
    isMissing = true;
  }
  if (isMissing) return { record, change: missing({ ...change, parts }) };
  const hasGivenWay = Object.keys(parts).length < Object.keys(change.parts).length;
  if (!hasGivenWay) return { record, change };
  // The other phone may have given way as well: later on, both take what the cloud has.
  return { record, change: { ...change, parts, isTold: true, savedAt: change.savedAt ?? Date.now() } };
}

/** Whether this phone's version of a part goes before another one. */
function holds(
  { chosen }: ListRules,
  change: UnsafeChange,
  part: string,
  marks: readonly string[],
  mine: Parts,
  theirs: Parts,
  known: Parts | undefined,
): boolean {
  const isChosen = !chosen || chosen.includes(part);
  if (isOverruled(change, isChosen) || (known && isSamePart(part, known[part], mine[part]))) return false;
  const mark = markOf(part, theirs[part]);
  if (marks.includes(mark)) return true;
  return isChosen && markOf(part, mine[part]) > mark;
}

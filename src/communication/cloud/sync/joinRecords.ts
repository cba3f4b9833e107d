import { ownEntry } from '#/core/ownEntry';
import { isSamePart, markOf, type Parts, partsOf, withPart } from '#/core/recordParts';
import { type AskedAt, type Claim, isSafe, standingOf } from './claims';
import { byId, isChosen, type KeptName, keptLists, type ListRules } from './homeLists';
import { compareWithRemoved, type UnsafeChange, type UnsafeChanges, WHOLE } from './ownChanges';

/*
 * Several phones keep one home, and the cloud knows no versions: whoever saves puts whole lists in the
 * place of the others'. A list may therefore have been written by a phone that had not heard of a
 * change, and may arrive long after it was written. So every phone stands up for what its own user did:
 *
 * - A change is safe once the cloud still holds it some time after it was saved (`settling` in
 *   `connectionTimes.ts`): by then all that was on its way has arrived. Until then no list undoes it;
 *   one that lacks it has it saved again. What a phone did not change itself, it takes from others.
 * - After that time nothing is on its way any more, and what differs was done later. A phone that was
 *   asleep or closed meanwhile, and so could not look, takes the cloud's word (`claims.ts`).
 * - What the cloud has never taken is saved whenever that can be. A phone that does not know, because it
 *   was closed before the answer came, saves it again only if the cloud holds what was there before.
 * - All of that is for the cloud's own lists to tell. One that another phone tells shows what is new, and
 *   undoes nothing of this user's.
 * - Two versions of a record are joined part by part (`recordParts.ts`). A part that only one phone has
 *   changed is as that phone says. Of two versions of the same part one holds everywhere, the same for
 *   every phone that compares them.
 * - A removal beats a change, and a new record beats a list that lacks it.
 * - Whoever knew a change and undid it is right. That can be seen only if he said so (`replaced.ts`);
 *   in doubt a record stays, and the user can remove it again.
 * - Devices know some records by small numbers. Of two new records with one number, one moves to the
 *   next free one. Its own phone does that, and no other.
 */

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
  askedAt?: AskedAt;
  /** Only records with numbers ask for one. */
  findFreeNumber(record: R, taken: readonly number[]): number;
}

interface Joined<R> {
  records: R[];
  /** What this phone still has to stand up for. */
  changes: UnsafeChanges;
  moves: Move[];
  /** The records that are as this phone says although others may have told devices something else. */
  contested: string[];
}

/** Nothing when it is settled one way or the other. */
type Rest = UnsafeChange | undefined;

/** The cloud has what left this phone, although its answer may have got lost. */
const found = (claim: Claim, askedAt: AskedAt): Claim =>
  claim.sentAt === undefined || askedAt === undefined
    ? claim
    : { ...claim, takenAt: claim.takenAt ?? askedAt };

function missing({ takenAt, ...claim }: Claim, askedAt = Date.now()): Claim {
  if (claim.sentAt === undefined) return claim;
  const lostAt = takenAt === undefined ? claim.lostAt : askedAt;
  return { ...claim, ...(lostAt !== undefined && { lostAt }), repeats: (claim.repeats ?? 0) + 1 };
}

const all = (judge: typeof missing, { kind, parts }: UnsafeChange, askedAt: AskedAt): UnsafeChange => ({
  kind,
  parts: Object.fromEntries(Object.entries(parts).map(([part, claim]) => [part, judge(claim, askedAt)])),
});

const isOverruled = ({ repeats = 0 }: Claim, isChosen = true): boolean =>
  repeats >= (isChosen ? MOST_REPEATS : MOST_REPEATED_REPORTS);

/** Whether the other version is more than the one from before the change, which nobody had heard of. */
const isContested = ({ sentAt, isFromEarlierRun, marks }: Claim, theirMark: string): boolean =>
  sentAt !== undefined || isFromEarlierRun === true || marks.at(-1) !== theirMark;

/** Without what the cloud holds for good. */
function unsafeRest({ kind, parts }: UnsafeChange, askedAt: AskedAt): Rest {
  const open = Object.entries(parts).filter(([, claim]) => !isSafe(claim, askedAt));
  if (open.length === 0) return undefined;
  const isRecordSafe = kind === 'new' && !open.some(([part]) => part === WHOLE);
  return { kind: isRecordSafe ? 'changed' : kind, parts: Object.fromEntries(open) };
}

/** Of two new records with one number, whether the first one moves. */
export const givesWay = (one: object, other: object): boolean => markOf('', one) < markOf('', other);

/** Another list with the changes of this phone that are not safe yet. */
export function joinRecords<R extends object>(
  name: KeptName,
  { theirs, mine, changes = {}, askedAt, findFreeNumber }: Given<R>,
): Joined<R> {
  const rules: ListRules = keptLists[name];
  const [records, mineById] = [byId(name, theirs), byId(name, mine)];
  const left: UnsafeChanges = {};
  const moves: Move[] = [];
  const moving: R[] = [];
  const contested = new Set<string>();

  const settle = (id: string, change: UnsafeChange): Rest => {
    const [own, their] = [mineById.get(id), records.get(id)];
    const whole = ownEntry(change.parts, WHOLE);
    const standing = whole && standingOf(whole, askedAt);
    if (whole && change.kind === 'removed') {
      if (!their) return all(found, change, askedAt);
      const likeness = compareWithRemoved(rules, whole.marks.at(-1)!, their);
      // Who has heard of a removal edits nothing: it was edited before, or it is another one by now.
      const hasLeft = whole.sentAt !== undefined;
      const isAnother =
        likeness === 'another' || (hasLeft && standing === 'doubtful' && likeness === 'edited');
      if (isAnother && askedAt === undefined) return change;
      if (standing === 'over' || isAnother || isOverruled(whole)) return undefined;
      records.delete(id);
      if (whole.sentAt !== undefined || likeness === 'edited') contested.add(id);
      return all(missing, change, askedAt);
    }
    if (!own) return undefined; // gone for another reason
    const isNew = change.kind === 'new' && standing !== 'over';
    if (!their) {
      if (!isNew) return undefined;
      records.set(id, own);
      if (whole && isContested(whole, '')) contested.add(id);
      return all(missing, change, askedAt);
    }
    if (whole?.marks.some((mark) => isFormer(rules, mark, their, isNew))) {
      // They still have the one that was removed here before this one was made.
      records.set(id, own);
      contested.add(id);
      return all(missing, change, askedAt);
    }
    if (change.kind === 'new' && isOther(rules, change, own, their)) {
      if (!isNew) return undefined; // it was removed, and its number given away
      // They can't have heard of a record that nobody was told of, so they will not move theirs.
      const hasToMove = whole?.sentAt === undefined || standing === 'doubtful' || givesWay(own, their);
      if (hasToMove && askedAt !== undefined) {
        moving.push(own);
        return undefined;
      }
      records.set(id, own);
      contested.add(id);
      return all(missing, change, askedAt);
    }
    const joined = joinParts({ rules, change, own, their, askedAt });
    if (joined.isContested) contested.add(id);
    records.set(id, joined.record);
    return joined.change;
  };

  for (const [id, change] of Object.entries(changes)) {
    const rest = settle(id, change);
    const unsafe = rest && unsafeRest(rest, askedAt);
    if (unsafe) left[id] = unsafe;
  }
  for (const record of moving) {
    const taken = [...records.keys(), ...mineById.keys()].map(Number);
    const to = findFreeNumber(record, taken);
    const from = Number(record[rules.key as keyof R]);
    const { at } = changes[from]!.parts[WHOLE]!;
    records.set(String(to), { ...record, [rules.key]: to });
    left[to] = { kind: 'new', parts: { [WHOLE]: { marks: [''], at } } };
    moves.push({ from, to });
  }
  return { records: [...records.values()], changes: left, moves, contested: [...contested] };
}

/**
 * Whether the record is the one that a mark remembers as removed. A device that was set up anew never gets its
 * former key back: whoever lists it by that, under whatever name and however late, has not heard of the new one.
 */
function isFormer(rules: ListRules, mark: string, record: object, isNew: boolean): boolean {
  if (mark === '') return false; // nothing was there
  const likeness = compareWithRemoved(rules, mark, record);
  return rules.identity && !rules.isNumbered ? likeness !== 'another' : isNew && likeness === 'same';
}

/**
 * Whether the record is another one with the number of this phone's new one. One of the same name that
 * mostly says the same is no other, once this one has been saved: somebody has seen and edited it.
 */
function isOther(rules: ListRules, { parts }: UnsafeChange, own: object, their: object): boolean {
  const { identity, isNumbered } = rules;
  if (!identity || !isNumbered) return false;
  const [mine, theirs] = [partsOf(rules, own), partsOf(rules, their)];
  const telling = Object.keys(mine).filter((part) => identity.includes(part.split('+')[0]!));
  const differing = telling.filter(
    (part) =>
      !isSamePart(part, mine[part], theirs[part]) &&
      !ownEntry(parts, part)?.marks.includes(markOf(part, theirs[part])),
  );
  const isKnown = ownEntry(parts, WHOLE)?.sentAt !== undefined;
  const isEdited = isKnown && !differing.includes(identity[0]!) && differing.length < telling.length / 2;
  return differing.length > 0 && !isEdited;
}

interface Versions<R> {
  rules: ListRules;
  change: UnsafeChange;
  own: R;
  their: R;
  askedAt: AskedAt;
}

function joinParts<R extends object>({ rules, change, own, their, askedAt }: Versions<R>) {
  const [mine, theirs] = [partsOf(rules, own), partsOf(rules, their)];
  let record = their;
  let isAnyContested = false;
  const parts: UnsafeChange['parts'] = {};
  for (const [part, claim] of Object.entries(change.parts)) {
    if (part === WHOLE || isSamePart(part, mine[part], theirs[part])) {
      parts[part] = found(claim, askedAt);
    } else if (holds({ rules, claim, part, mine, theirs, askedAt })) {
      record = withPart(record, part, mine[part]);
      isAnyContested ||= isContested(claim, markOf(part, theirs[part]));
      parts[part] = missing(claim, askedAt);
    } else if (standingOf(claim, askedAt) !== 'over') {
      const now = Date.now();
      parts[part] = { marks: [], at: claim.at, sentAt: now, takenAt: now, hasYielded: true };
    }
  }
  return { record, change: { ...change, parts }, isContested: isAnyContested };
}

interface PartVersions {
  rules: ListRules;
  claim: Claim;
  part: string;
  mine: Parts;
  theirs: Parts;
  askedAt: AskedAt;
}

/** Whether this phone's version of a part goes before another one. */
function holds({ rules, claim, part, mine, theirs, askedAt }: PartVersions): boolean {
  const isOwnChoice = isChosen(rules, part);
  const standing = standingOf(claim, askedAt);
  if (standing === 'over' || isOverruled(claim, isOwnChoice)) return false;
  if (askedAt === undefined) return true;
  const mark = markOf(part, theirs[part]);
  if (claim.marks.includes(mark)) return true;
  return standing === 'firm' && isOwnChoice && markOf(part, mine[part]) > mark;
}

import { ownEntry } from '#/core/ownEntry';
import { isSamePart, markOf, partsOf } from '#/core/recordParts';
import type { StoreState } from '#/core/store/storeAccess';
import type { Claim } from './claims';
import { byId, isChosen, type KeptName, keptLists, keptNames, type ListRules } from './homeLists';

type Kind = 'new' | 'changed' | 'removed';

/** What the user did on this phone to one record. */
export interface OwnChange {
  kind: Kind;
  /** The parts that were changed, with marks of what they held before. */
  parts: Record<string, string>;
}

/** A change that is not safe yet. */
export interface UnsafeChange {
  kind: Kind;
  parts: Record<string, Claim>;
}

export type UnsafeChanges = Record<string, UnsafeChange>;

/** By list and record. */
export type OwnChanges<C = OwnChange> = Partial<Record<KeptName, Record<string, C>>>;

/** The part that a new or a removed record has changed: whether there is one. */
export const WHOLE = '';

const identityOf = ({ identity = [] }: ListRules, record: object): string[] =>
  identity.map((field) => markOf(field, record[field as keyof typeof record]));

/** Everything that users choose of a record: what devices report changes by itself. */
function contentOf(rules: ListRules, record: object): string {
  const marks = Object.entries(partsOf(rules, record)).flatMap(([part, value]) =>
    isChosen(rules, part) ? [[part, markOf(part, value)]] : [],
  );
  return markOf(WHOLE, Object.fromEntries(marks));
}

/** What a removal remembers of the record that it removed. */
export const markOfWhole = (rules: ListRules, record: object): string =>
  [contentOf(rules, record), ...identityOf(rules, record)].join(' ');

/**
 * How far a record with the id of a removed one is another: a device that was set up anew, or a routine
 * that has got the number. Somebody may also have edited it before he heard of the removal.
 */
export function compareWithRemoved(
  rules: ListRules,
  removed: string,
  record: object,
): 'same' | 'edited' | 'another' {
  const [content, ...before] = removed.split(' ');
  const now = identityOf(rules, record);
  const differing = now.filter((mark, index) => mark !== before[index]).length;
  if (differing > now.length / 2) return 'another';
  return differing === 0 && content === contentOf(rules, record) ? 'same' : 'edited';
}

function changedParts(rules: ListRules, before: object, after: object): OwnChange['parts'] {
  const [old, now] = [partsOf(rules, before), partsOf(rules, after)];
  const changed = Object.keys({ ...old, ...now }).filter((part) => !isSamePart(part, old[part], now[part]));
  return Object.fromEntries(changed.map((part) => [part, markOf(part, old[part])]));
}

function changesOfList(name: KeptName, before: StoreState, after: StoreState): Record<string, OwnChange> {
  const rules: ListRules = keptLists[name];
  const [old, now] = [rules.select(before), rules.select(after)];
  if (old === now) return {};
  const [oldById, nowById] = [byId(name, old), byId(name, now)];
  const changes: [string, OwnChange][] = [];
  for (const [id, record] of nowById) {
    const previous = oldById.get(id);
    if (previous === record) continue;
    const parts = previous ? changedParts(rules, previous, record) : {};
    if (!previous) changes.push([id, { kind: 'new', parts: { [WHOLE]: '' } }]);
    else if (Object.keys(parts).length > 0) changes.push([id, { kind: 'changed', parts }]);
  }
  for (const [id, record] of oldById)
    if (!nowById.has(id))
      changes.push([id, { kind: 'removed', parts: { [WHOLE]: markOfWhole(rules, record) } }]);
  return Object.fromEntries(changes);
}

/** What one action changed in the part of the store that the cloud keeps. */
export function findOwnChanges(before: StoreState, after: StoreState): OwnChanges {
  const changes: OwnChanges = {};
  for (const name of keptNames) {
    const found = changesOfList(name, before, after);
    if (Object.keys(found).length > 0) changes[name] = found;
  }
  return changes;
}

/** So many older versions of a part can still be on their way. */
const MOST_MARKS = 8;

/** Both changes as one; what has become of the parts that the later one leaves alone still holds. */
export function addChange(
  before: UnsafeChange | undefined,
  { kind, parts }: OwnChange,
  { at, sentAt }: Pick<Claim, 'at' | 'sentAt'>,
): UnsafeChange {
  const isEdit = before && kind === 'changed' && before.kind !== 'removed';
  const claims = isEdit ? { ...before.parts } : {};
  // A record that was removed and made anew still knows its former self, which the cloud may hold.
  const former = before?.kind === 'removed' ? before.parts : claims;
  for (const [part, mark] of Object.entries(parts))
    claims[part] = {
      marks: [...(ownEntry(former, part)?.marks ?? []), mark].slice(-MOST_MARKS),
      at,
      ...(sentAt !== undefined && { sentAt, takenAt: sentAt }),
    };
  return { kind: isEdit ? before.kind : kind, parts: claims };
}

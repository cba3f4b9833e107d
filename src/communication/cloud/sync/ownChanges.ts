import { isSamePart, markOf, partsOf } from '#/core/recordParts';
import type { StoreState } from '#/core/store/storeAccess';
import { byId, type KeptName, keptLists, keptNames, type ListRules } from './homeLists';

/** What the user did on this phone to one record. */
export interface OwnChange {
  kind: 'new' | 'changed' | 'removed';
  /** The parts that were changed, with marks of what they held before, the latest last. */
  parts: Record<string, string[]>;
}

/** By list and record. */
export type OwnChanges<C = OwnChange> = Partial<Record<KeptName, Record<string, C>>>;

function changedParts(rules: ListRules, before: object, after: object): OwnChange['parts'] {
  const [old, now] = [partsOf(rules, before), partsOf(rules, after)];
  const changed = Object.keys({ ...old, ...now }).filter((part) => !isSamePart(part, old[part], now[part]));
  return Object.fromEntries(changed.map((part) => [part, [markOf(part, old[part])]]));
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
    if (!previous) changes.push([id, { kind: 'new', parts }]);
    else if (Object.keys(parts).length > 0) changes.push([id, { kind: 'changed', parts }]);
  }
  for (const id of oldById.keys()) if (!nowById.has(id)) changes.push([id, { kind: 'removed', parts: {} }]);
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

/** Both changes as one. */
export function mergeChanges(before: OwnChange | undefined, { kind, parts }: OwnChange): OwnChange {
  if (!before || kind !== 'changed') return { kind, parts };
  const merged = { ...before.parts };
  for (const [part, marks] of Object.entries(parts))
    merged[part] = [...(merged[part] ?? []), ...marks].slice(-MOST_MARKS);
  return { kind: before.kind === 'removed' ? 'changed' : before.kind, parts: merged };
}

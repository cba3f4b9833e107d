import { type RecordTimes, wasRemoved } from '#/core/changeTimes';
import { isSamePart, markOf, partsOf } from '#/core/recordParts';
import type { StoreState } from '#/core/store/storeAccess';
import {
  byId,
  type ListRules,
  type SyncedListName,
  syncedListNames,
  syncedLists,
  WHOLE,
} from '../document/homeLists';

interface OwnChange {
  kind: 'new' | 'changed' | 'removed';
  /**
   * Maps the changed parts to hashes of their new values (`markOf`). Only lists with `savedSeparately` need these
   * hashes, and the parts of new records. In other lists, the hashes are empty, and new records have no parts.
   */
  parts: Record<string, string>;
}

/** The changes on this phone, by list and record. */
export type OwnChanges = Partial<Record<SyncedListName, Record<string, OwnChange>>>;

function findChange(rules: ListRules, before: object | undefined, after: object | undefined): OwnChange {
  if (!after) return { kind: 'removed', parts: {} };
  const [old, now] = [partsOf(rules, before ?? {}), partsOf(rules, after)];
  const changed = Object.keys({ ...old, ...now }).filter((part) => !isSamePart(part, old[part], now[part]));
  const parts = before || rules.savedSeparately ? changed : [];
  return {
    kind: before ? 'changed' : 'new',
    parts: Object.fromEntries(
      parts.map((part) => [part, rules.savedSeparately ? markOf(part, now[part]) : '']),
    ),
  };
}

export function findChangesOfList(
  name: SyncedListName,
  before: readonly object[],
  after: readonly object[],
): Record<string, OwnChange> {
  if (before === after) return {};
  const [old, now] = [byId(name, before), byId(name, after)];
  const changes = [...new Set([...old.keys(), ...now.keys()])].flatMap((id) => {
    if (old.get(id) === now.get(id)) return [];
    const change = findChange(syncedLists[name], old.get(id), now.get(id));
    return change.kind === 'changed' && Object.keys(change.parts).length === 0 ? [] : [[id, change] as const];
  });
  return Object.fromEntries(changes);
}

/** Returns what one action has changed in the lists that the cloud stores. */
export function findOwnChanges(before: StoreState, after: StoreState): OwnChanges {
  const lists = syncedListNames.map((name) => {
    const { select } = syncedLists[name];
    return [name, findChangesOfList(name, select(before), select(after))] as const;
  });
  return Object.fromEntries(lists.filter(([, changes]) => Object.keys(changes).length > 0));
}

/** Returns the change times of a record, updated for one more change. */
export function timesAfter(
  { savedSeparately, isNumbered, untimed = [] }: ListRules,
  known: RecordTimes,
  { kind, parts }: OwnChange,
  timeFor: (part: string) => number,
): RecordTimes {
  const time = timeFor(WHOLE);
  const withoutFormer = { removed: { ...known.removed, [known.made ?? 0]: time } };
  if (kind === 'removed') return withoutFormer;
  const timed = Object.entries(parts).filter(([part]) => !untimed.includes(part));
  const changed = {
    parts: Object.fromEntries(timed.map(([part]) => [part, timeFor(part)])),
    ...(savedSeparately && { marks: Object.fromEntries(timed) }),
  };
  if (kind === 'new') {
    // A device that is set up again replaces its old record. Nobody has removed the old record, so its tombstone is
    // created here.
    const isFirst = isNumbered || wasRemoved(known, known.removed);
    const former = isFirst ? known.removed && { removed: known.removed } : withoutFormer;
    return { made: time, ...changed, ...former };
  }
  return {
    ...known,
    parts: { ...known.parts, ...changed.parts },
    ...(savedSeparately && { marks: { ...known.marks, ...changed.marks } }),
  };
}

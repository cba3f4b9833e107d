import { isGone, type RecordTimes } from '#/core/changeTimes';
import { isSamePart, markOf, partsOf } from '#/core/recordParts';
import type { StoreState } from '#/core/store/storeAccess';
import { byId, type KeptName, keptLists, keptNames, type ListRules, WHOLE } from '../document/homeLists';

/** What was changed of one record here. */
interface OwnChange {
  kind: 'new' | 'changed' | 'removed';
  /** Of a record that travels without its times, all parts of a new one too: what they hold from now on (`markOf`). */
  parts: Record<string, string>;
}

/** By list and record. */
export type OwnChanges = Partial<Record<KeptName, Record<string, OwnChange>>>;

function findChange(rules: ListRules, before: object | undefined, after: object | undefined): OwnChange {
  if (!after) return { kind: 'removed', parts: {} };
  const [old, now] = [partsOf(rules, before ?? {}), partsOf(rules, after)];
  const changed = Object.keys({ ...old, ...now }).filter((part) => !isSamePart(part, old[part], now[part]));
  const parts = before || rules.savedApart ? changed : [];
  return {
    kind: before ? 'changed' : 'new',
    parts: Object.fromEntries(parts.map((part) => [part, rules.savedApart ? markOf(part, now[part]) : ''])),
  };
}

/** From one version of a list to another. */
export function findChangesOfList(
  name: KeptName,
  before: readonly object[],
  after: readonly object[],
): Record<string, OwnChange> {
  if (before === after) return {};
  const [old, now] = [byId(name, before), byId(name, after)];
  const changes = [...new Set([...old.keys(), ...now.keys()])].flatMap((id) => {
    if (old.get(id) === now.get(id)) return [];
    const change = findChange(keptLists[name], old.get(id), now.get(id));
    return change.kind === 'changed' && Object.keys(change.parts).length === 0 ? [] : [[id, change] as const];
  });
  return Object.fromEntries(changes);
}

/** What one action changed in the part of the store that the cloud keeps. */
export function findOwnChanges(before: StoreState, after: StoreState): OwnChanges {
  const lists = keptNames.map((name) => {
    const { select } = keptLists[name];
    return [name, findChangesOfList(name, select(before), select(after))] as const;
  });
  return Object.fromEntries(lists.filter(([, changes]) => Object.keys(changes).length > 0));
}

/** What is known of a record after one more change. */
export function timesAfter(
  { savedApart, isNumbered, untimed = [] }: ListRules,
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
    ...(savedApart && { marks: Object.fromEntries(timed) }),
  };
  if (kind === 'new') {
    // A device that is set up anew takes the place of the one that it was, which nobody has removed.
    const isFirst = isNumbered || isGone(known, known.removed);
    const former = isFirst ? known.removed && { removed: known.removed } : withoutFormer;
    return { made: time, ...changed, ...former };
  }
  return {
    ...known,
    parts: { ...known.parts, ...changed.parts },
    ...(savedApart && { marks: { ...known.marks, ...changed.marks } }),
  };
}

import { ownEntry } from '#/core/ownEntry';
import { sameData } from '#/core/sameData';
import type { StoreState } from '#/core/store/storeAccess';
import type { CloudConfiguration } from '../api/settingsDocument';
import { configurationOf } from './configurationOf';
import { byId, homeLists, type ListName, listNames } from './homeLists';

/** What the user did on this phone to a record, or to a field of the configuration. */
export interface OwnChange {
  kind: 'new' | 'changed' | 'removed';
  /** Absent when the record counts whole. */
  fields?: string[];
}

export type OwnChanges<C = OwnChange> = Partial<Record<ListName | 'configuration', Record<string, C>>>;

type Fields = Record<string, unknown>;

/** Says that the cloud lacks the record, which the cloud knows best. */
const FLAG = 'onBoardingError';

function changedFields(before: object, after: object): string[] {
  const [old, now] = [before as Fields, after as Fields];
  return [...new Set([...Object.keys(old), ...Object.keys(now)])].filter(
    (field) => field !== FLAG && !sameData(old[field], now[field]),
  );
}

function changesOfList(name: ListName, before: StoreState, after: StoreState): Record<string, OwnChange> {
  const { select, isMergedByField } = homeLists[name];
  const [old, now] = [select(before), select(after)];
  if (old === now) return {};
  const [oldById, nowById] = [byId(name, old), byId(name, now)];
  const changes: [string, OwnChange][] = [];
  for (const [id, record] of nowById) {
    const previous = oldById.get(id);
    if (!previous) changes.push([id, { kind: 'new' }]);
    else if (previous !== record) {
      const fields = changedFields(previous, record);
      if (fields.some((field) => field !== 'updatedAt'))
        changes.push([id, { kind: 'changed', fields: isMergedByField ? fields : undefined }]);
    }
  }
  for (const id of oldById.keys()) if (!nowById.has(id)) changes.push([id, { kind: 'removed' }]);
  return Object.fromEntries(changes);
}

/** What one action changed in the part of the store that the cloud keeps. */
export function findOwnChanges(before: StoreState, after: StoreState): OwnChanges {
  const changes: OwnChanges = {};
  for (const name of listNames) {
    const found = changesOfList(name, before, after);
    if (Object.keys(found).length > 0) changes[name] = found;
  }
  const fields = changedFields(configurationOf(before), configurationOf(after));
  if (fields.length > 0)
    changes.configuration = Object.fromEntries(fields.map((field) => [field, { kind: 'changed' }]));
  return changes;
}

/** The cloud's list with the changes of this phone that the cloud has not heard of yet. */
export function withOwnChanges<R extends object>(
  name: ListName,
  theirs: readonly R[],
  mine: readonly R[],
  changes: Record<string, OwnChange> = {},
): R[] {
  const [theirsById, mineById] = [byId(name, theirs), byId(name, mine)];
  const merged = [...theirsById].flatMap(([id, record]) => {
    const change = ownEntry(changes, id);
    if (change?.kind === 'removed') return [];
    const own = mineById.get(id);
    if (!change || !own) return record;
    if (!change.fields) return own;
    const changed = change.fields.map((field) => [field, own[field as keyof R]]);
    return { ...record, ...Object.fromEntries(changed) };
  });
  // A record that the cloud knew and has no longer was removed by another phone.
  const added = [...mineById].filter(([id]) => !theirsById.has(id) && ownEntry(changes, id)?.kind === 'new');
  return [...merged, ...added.map(([, record]) => record)];
}

export const isOwnChoice = (changes: OwnChanges, field: keyof CloudConfiguration): boolean =>
  changes.configuration !== undefined && Object.hasOwn(changes.configuration, field);

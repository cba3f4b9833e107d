import { z } from 'zod';
import { ownEntry } from '#/core/ownEntry';
import { isEntry, markOf, partsOf } from '#/core/recordParts';
import { dispatch, getState } from '#/core/store/storeAccess';
import { byId, isChosen, type KeptName, keptLists, keptNames, type ListRules } from './homeLists';
import { compareWithRemoved, WHOLE } from './ownChanges';
import { getSettingsSync, settingsSyncActions } from './settingsSyncSlice';

/*
 * A list that lacks another phone's new room was mostly written in ignorance of it, and the room comes back.
 * Someone who sees the room and removes it must not be taken for that. So every phone tells, beside its lists,
 * which versions its user has replaced lately.
 */

const replacedSchema = z.record(z.string(), z.record(z.string(), z.record(z.string(), z.array(z.string()))));

/** By list, record and part, the marks of former versions. */
export type Replaced = z.infer<typeof replacedSchema>;

/** What this user has replaced, as long as this phone stands up for it. */
export function findReplaced(names: readonly KeptName[]): Replaced | undefined {
  const { claims } = getSettingsSync(getState());
  const replaced: Replaced = {};
  for (const name of names)
    for (const [id, { kind, parts }] of Object.entries(claims[name] ?? {})) {
      const isVersion = (part: string) =>
        // Others may have changed also what was made here.
        (part !== WHOLE || kind !== 'new') &&
        // What waits for a device comes and goes, and one time looks like the other.
        (!isEntry(part) || isChosen(keptLists[name], part));
      const changed = Object.entries(parts).filter(([part]) => isVersion(part));
      if (changed.length === 0) continue;
      replaced[name] ??= {};
      replaced[name][id] = Object.fromEntries(changed.map(([part, { marks }]) => [part, marks]));
    }
  return Object.keys(replaced).length > 0 ? replaced : undefined;
}

/** This phone no longer stands up for what another user has knowingly replaced. */
export function yieldTo(given: unknown): void {
  const { data: replaced = {} } = replacedSchema.safeParse(given);
  for (const name of keptNames) {
    const claims = getSettingsSync(getState()).claims[name];
    const theirs = ownEntry(replaced, name);
    if (!claims || !theirs) continue;
    const rules: ListRules = keptLists[name];
    const mine = byId(name, rules.select(getState()));
    const changes = Object.fromEntries(
      Object.entries(claims).flatMap(([id, change]) => {
        const [marks, record] = [ownEntry(theirs, id), mine.get(id)];
        if (!marks || !record) return [[id, change]];
        const isGone = ownEntry(marks, WHOLE)?.some(
          (mark) => compareWithRemoved(rules, mark, record) !== 'another',
        );
        if (isGone) return [];
        const held = partsOf(rules, record);
        const isReplaced = (part: string) =>
          ownEntry(marks, part)?.includes(markOf(part, held[part])) ?? false;
        const parts = Object.fromEntries(Object.entries(change.parts).filter(([part]) => !isReplaced(part)));
        return Object.keys(parts).length > 0 ? [[id, { ...change, parts }]] : [];
      }),
    );
    dispatch(settingsSyncActions.noteReceived({ name, changes, ids: [] }));
  }
}

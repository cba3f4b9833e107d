import { z } from 'zod';
import { ownEntry } from '#/core/ownEntry';
import { markOf, partsOf } from '#/core/recordParts';
import { dispatch, getState } from '#/core/store/storeAccess';
import { byId, type KeptName, keptLists, keptNames, type ListRules } from './homeLists';
import { compareWithRemoved, WHOLE } from './ownChanges';
import { getSettingsSync, isHeardLately, settingsSyncActions } from './settingsSyncSlice';

/*
 * A list that lacks another phone's new room was mostly written in ignorance of it, and the room comes back.
 * Someone who sees the room and removes it must not be taken for that. So whoever changes what others have only
 * just made tells them, beside his lists, which versions he has replaced.
 */

const replacedSchema = z.record(z.string(), z.record(z.string(), z.record(z.string(), z.array(z.string()))));

/** By list, record and part, the marks of former versions. */
export type Replaced = z.infer<typeof replacedSchema>;

/** What this user has replaced of others' latest changes; nothing in most cases. */
export function findReplaced(names: readonly KeptName[]): Replaced | undefined {
  const state = getState();
  const { claims } = getSettingsSync(state);
  const replaced: Replaced = {};
  for (const name of names)
    for (const [id, { kind, parts }] of Object.entries(claims[name] ?? {}))
      if (kind !== 'new' && isHeardLately(state, name, id)) {
        replaced[name] ??= {};
        replaced[name][id] = Object.fromEntries(
          Object.entries(parts).map(([part, { marks }]) => [part, marks]),
        );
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

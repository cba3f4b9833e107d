import { sameData } from '#/core/sameData';
import { dispatch, getState } from '#/core/store/storeAccess';
import type { Room } from '#/devices/roomsSlice';
import type { AskedAt } from './claims';
import { findFreeNumber, type Numbered } from './freeNumbers';
import { byId, type KeptName } from './homeLists';
import { joinRecords, type Move } from './joinRecords';
import { leaveOneRoom } from './oneRoom';
import { getSettingsSync, isHeardLately, settingsSyncActions } from './settingsSyncSlice';

/** The same records with the same content, in whatever order. */
export function areSameRecords(name: KeptName, one: readonly object[], other: readonly object[]): boolean {
  const others = byId(name, other);
  const ones = byId(name, one);
  return ones.size === others.size && [...ones].every(([id, record]) => sameData(record, others.get(id)));
}

/** The ids of the records that differ. */
export function findChanged(name: KeptName, before: readonly object[], after: readonly object[]): string[] {
  const [old, now] = [byId(name, before), byId(name, after)];
  return [...new Set([...old.keys(), ...now.keys()])].filter((id) => !sameData(old.get(id), now.get(id)));
}

const kindOf = (name: KeptName, record: object): Numbered =>
  'air_purifier' in record && record.air_purifier ? 'scenarios' : (name as Numbered);

/**
 * The list as it stands on this phone from now on, and what devices have to hear of it. One that the cloud was
 * asked for comes with the time of the question.
 */
export function receiveList<R extends object>(
  name: KeptName,
  theirs: readonly R[],
  mine: readonly R[],
  askedAt?: AskedAt,
): { records: R[]; moves: Move[]; contested: string[] } {
  const before = getSettingsSync(getState()).claims[name] ?? {};
  let { records, changes, moves, contested } = joinRecords(name, {
    theirs,
    mine,
    changes: before,
    askedAt,
    findFreeNumber: (record, taken) => findFreeNumber(kindOf(name, record), taken),
  });
  if (name === 'rooms') {
    const known = byId(name, mine);
    const isRevenant = (id: string) => !known.has(id) && isHeardLately(getState(), name, id);
    const tidied = leaveOneRoom(records as object[] as Room[], changes, isRevenant, askedAt);
    records = tidied.rooms as object[] as R[];
    changes = tidied.changes;
  }
  const ids = findChanged(name, mine, records);
  if (ids.length > 0 || !sameData(before, changes))
    dispatch(settingsSyncActions.noteReceived({ name, changes, ids }));
  return { records, moves, contested };
}

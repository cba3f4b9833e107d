import { type ListTimes, latestOf } from '#/core/changeTimes';
import { sameData } from '#/core/sameData';
import { dispatch, getState, type StoreState } from '#/core/store/storeAccess';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { Timer } from '#/devices/schedules/timersSlice';
import { byId, homeLists } from '../document/homeLists';
import { startedAt } from './joinRecords';
import { getReadLag } from './readLag';
import { type AskedAt, findChanged } from './receiveList';
import { findLateChanges, getSettingsSync, isUnsavedHere } from './settingsSyncSlice';
import { routineChangedSignal, scheduleOverruledSignal } from './syncSignals';

type Versions = ReadonlyMap<string, object | undefined>;

interface Met {
  /** What this phone had. */
  before: StoreState;
  theirs: readonly object[];
  /** When that list was changed. */
  times?: ListTimes;
  askedAt: AskedAt;
}

/** Each phone tells devices its own version of a schedule. Those are checked that may have got one that does not hold. */
export function checkDevices(kind: 'routines' | 'timers', met: Met): void {
  const { before, theirs } = met;
  const [mine, now] = [before, getState()].map(homeLists[kind].select) as [object[], object[]];
  const { own } = findLateChanges(before, getSettingsSync(before).times[kind]);
  const pickOwn = (list: readonly object[]): Versions => {
    const all = byId(kind, list);
    return new Map(own.map((id) => [id, all.get(id)]));
  };
  const tell = (versions: Versions, isOwn: boolean) => {
    const held = byId(kind, now);
    for (const [id, version] of versions) {
      const overruled = version as (Routine & Timer) | undefined;
      if (!sameData(overruled, held.get(id)))
        dispatch(scheduleOverruledSignal({ kind, id: Number(id), overruled, isOwn }));
    }
  };
  tell(pickOwn(mine), false);
  // Also what nobody had heard of: another phone takes a timer that it doesn't know off the devices.
  tell(kind === 'timers' ? pickOwn(theirs) : findContested(met), true);
  if (kind === 'timers') return;
  const { routines: times = {} } = getSettingsSync(getState()).times;
  for (const id of findChanged(kind, mine, now))
    dispatch(routineChangedSignal({ id: Number(id), changedAt: latestOf(times[id] ?? {}) }));
}

/**
 * What the cloud has instead of a change that waits for longer than a moment. Others may have told devices that, and go
 * on until the cloud has taken the change.
 */
const waiting = new Map<string, object | undefined>();

/** Versions of routines that do not hold, and that others may have told devices; nothing where they know of none. */
function findContested({ theirs, times, askedAt }: Met): Versions {
  const state = getState();
  const { unsaved } = getSettingsSync(state);
  const { others } = findLateChanges(state, times);
  const now = homeLists.routines.select(state);
  const [held, given] = [byId('routines', now), byId('routines', theirs)];
  const hasWaited = (time: number) => time < startedAt || Date.now() - time > getReadLag();
  const contested = new Map<string, object | undefined>();
  for (const id of findChanged('routines', theirs, now)) {
    const isWaiting = !waiting.has(id) && Object.values(unsaved.routines?.[id] ?? {}).some(hasWaited);
    if (isWaiting) waiting.set(id, given.get(id));
    const isUnheard = askedAt === undefined && held.has(id) !== given.has(id);
    if (isWaiting || isUnheard || others.includes(id)) contested.set(id, given.get(id));
  }
  if (askedAt !== undefined)
    for (const [id, version] of waiting)
      if (!isUnsavedHere(state, 'routines', id)) {
        contested.set(id, version);
        waiting.delete(id);
      }
  return contested;
}

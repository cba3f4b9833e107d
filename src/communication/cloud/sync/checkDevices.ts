import { type ListTimes, latestOf } from '#/core/changeTimes';
import { homeTime } from '#/core/homeTime';
import { ownEntry } from '#/core/ownEntry';
import { sameData } from '#/core/sameData';
import { dispatch, getState, type StoreState } from '#/core/store/storeAccess';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { Timer } from '#/devices/schedules/timersSlice';
import { byId, homeLists } from '../document/homeLists';
import { getReadLag } from './readLag';
import { type AskedAt, findChanged } from './receiveList';
import { findLateChanges, getSettingsSync } from './settingsSyncSlice';
import { routineChangedSignal, scheduleOverruledSignal } from './syncSignals';

/** What waited then, others may not have heard of. */
const startedAt = Date.now();

interface Met {
  /** What this phone had. */
  before: StoreState;
  theirs: readonly object[];
  /** When that list was changed. */
  times?: ListTimes;
  askedAt: AskedAt;
}

/** Each phone tells devices its own version of a schedule. Those are checked that may have got one that does not hold. */
export function checkDevices(kind: 'routines' | 'timers', { before, theirs, times, askedAt }: Met): void {
  const state = getState();
  const [mine, now] = [before, state].map(homeLists[kind].select) as [object[], object[]];
  const [ours, others, held] = [byId(kind, mine), byId(kind, theirs), byId(kind, now)];
  const tell = (id: string, version: object | undefined, isOwn: boolean) => {
    const overruled = version as (Routine & Timer) | undefined;
    if (!sameData(overruled, held.get(id)))
      dispatch(scheduleOverruledSignal({ kind, id: Number(id), overruled, isOwn }));
  };
  const { own } = findLateChanges(before, getSettingsSync(before).times[kind]);
  for (const id of own) tell(id, ours.get(id), false);
  if (kind === 'timers') {
    // Also what nobody had heard of: another phone takes a timer that it doesn't know off the devices.
    for (const id of own) tell(id, others.get(id), true);
    return;
  }

  const late = findLateChanges(state, times).others;
  for (const id of findChanged(kind, theirs, now)) {
    const isUnheard = askedAt === undefined && held.has(id) !== others.has(id);
    if (beginsToWait(id, others.get(id)) || isUnheard || late.includes(id)) tell(id, others.get(id), true);
  }
  if (askedAt !== undefined) for (const [id, version] of endWaiting()) tell(id, version, true);
  const known = getSettingsSync(state).times.routines ?? {};
  for (const id of findChanged(kind, mine, now))
    dispatch(routineChangedSignal({ id: Number(id), changedAt: latestOf(known[id] ?? {}) }));
}

/**
 * What the cloud has instead of a routine whose change waits for longer than a moment, by the time of that. Others may
 * have told devices so, and go on until the cloud has taken the change.
 */
const waiting = new Map<number, [id: string, version: object | undefined]>();

const timesOfUnsaved = (id: string): number[] =>
  Object.values(ownEntry(getSettingsSync(getState()).unsaved.routines ?? {}, id) ?? {});

function beginsToWait(id: string, version: object | undefined): boolean {
  const time = timesOfUnsaved(id).find(
    (time) => time < homeTime(startedAt) || homeTime() - time > getReadLag(),
  );
  if (time === undefined || waiting.has(time)) return false;
  waiting.set(time, [id, version]);
  return true;
}

function endWaiting(): [string, object | undefined][] {
  const taken = [...waiting].filter(([time, [id]]) => !timesOfUnsaved(id).includes(time));
  for (const [time] of taken) waiting.delete(time);
  return taken.map(([, each]) => each);
}

import { type ListTimes, latestOf } from '#/core/changeTimes';
import { homeTime } from '#/core/homeTime';
import { ownEntry } from '#/core/ownEntry';
import { sameData } from '#/core/sameData';
import { dispatch, getState, type StoreState } from '#/core/store/storeAccess';
import { ageOf } from '#/core/time';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { Timer } from '#/devices/schedules/timersSlice';
import { byId, homeLists } from '../document/homeLists';
import { getReadLag } from './readLag';
import { type AskedAt, findChanged } from './receiveList';
import { findLateChanges, getSettingsSync } from './settingsSyncSlice';
import { scheduleChangedSignal, scheduleOverruledSignal } from './syncSignals';

type Kind = 'routines' | 'timers';

interface Met {
  /** What this phone had. */
  before: StoreState;
  theirs: readonly object[];
  /** When that list was changed. */
  times?: ListTimes;
  askedAt: AskedAt;
}

/**
 * Each phone tells devices its own version of a schedule, at once and also without the cloud. When two versions have
 * met, devices are checked that may hold the one that was overruled. That may be
 * - this phone's, if it was changed here in the last seconds,
 * - the other one, if another phone has changed it in the last seconds, or has yet to hear what was made or removed here,
 * - the cloud's, while a change of this phone waits: the others go by that.
 */
export function checkDevices(kind: Kind, { before, theirs, times, askedAt }: Met): void {
  const state = getState();
  const [mine, now] = [before, state].map(homeLists[kind].select) as [object[], object[]];
  const [ours, others, held] = [byId(kind, mine), byId(kind, theirs), byId(kind, now)];
  const check = (id: string, version: object | undefined) => {
    const overruled = version as (Routine & Timer) | undefined;
    if (!sameData(overruled, held.get(id)))
      dispatch(scheduleOverruledSignal({ kind, id: Number(id), overruled }));
  };
  const isNews = askedAt === undefined;
  const lateHere = findLateChanges(before, kind).own;
  const lateElsewhere = findLateChanges(state, kind, times ?? {}).others;

  for (const id of lateHere) check(id, ours.get(id));
  for (const id of findChanged(kind, theirs, now)) {
    const isUnheard = isNews && held.has(id) !== others.has(id);
    if (beginsToWait(kind, id, others.get(id)) || isUnheard || lateElsewhere.includes(id))
      check(id, others.get(id));
  }
  if (!isNews) for (const [id, version] of endWaiting(kind)) check(id, version);

  const known = getSettingsSync(state).times[kind] ?? {};
  for (const id of findChanged(kind, mine, now))
    dispatch(scheduleChangedSignal({ kind, id: Number(id), changedAt: latestOf(known[id] ?? {}) }));
}

/**
 * Changes that wait for longer than a moment, by their time, and what the cloud has instead. Devices are checked when
 * that begins, and once more when the cloud has taken the change: until then, others may have told them what it had.
 */
const waiting: Record<Kind, Map<number, [id: string, version: object | undefined]>> = {
  routines: new Map(),
  timers: new Map(),
};

const timesOfUnsaved = (kind: Kind, id: string): number[] =>
  Object.values(ownEntry(getSettingsSync(getState()).unsaved[kind] ?? {}, id) ?? {});

function beginsToWait(kind: Kind, id: string, version: object | undefined): boolean {
  const time = timesOfUnsaved(kind, id).find((time) => ageOf(time, homeTime()) > getReadLag());
  if (time === undefined || waiting[kind].has(time)) return false;
  waiting[kind].set(time, [id, version]);
  return true;
}

function endWaiting(kind: Kind): [id: string, version: object | undefined][] {
  const taken = [...waiting[kind]].filter(([time, [id]]) => !timesOfUnsaved(kind, id).includes(time));
  for (const [time] of taken) waiting[kind].delete(time);
  return taken.map(([, each]) => each);
}

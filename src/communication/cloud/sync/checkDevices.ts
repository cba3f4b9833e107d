import { type ListTimes, latestOf } from '#/core/changeTimes';
import { cloudTime } from '#/core/cloudTime';
import { isDeepEqual } from '#/core/isDeepEqual';
import { ownEntry } from '#/core/ownEntry';
import { dispatch, getState, type StoreState } from '#/core/store/storeAccess';
import { ageOf } from '#/core/time';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { Timer } from '#/devices/schedules/timersSlice';
import { byId, homeLists } from '../document/homeLists';
import { getReadLag } from './readLag';
import { findChanged, type RequestedAt } from './receiveList';
import { findRecentChanges, getSettingsSync } from './settingsSyncSlice';
import { scheduleChangedSignal, scheduleOverruledSignal } from './syncSignals';

type Kind = 'routines' | 'timers';

interface MergedSchedules {
  /** The state of the store before the lists were merged. */
  before: StoreState;
  theirs: readonly object[];
  /** The times of the changes in `theirs`. */
  times?: ListTimes;
  requestedAt: RequestedAt;
}

/**
 * Call this after schedules were merged. Checks the devices that may have received the losing version of a schedule,
 * because each phone sends its own version to the devices at once, even without the cloud. The losing version may be
 * - this phone's, if the schedule was changed here in the last few seconds,
 * - the received one, if another phone changed the schedule in the last few seconds, or doesn't know yet that it was
 *   created or removed here,
 * - the cloud's, which the other phones use while a change of this phone is waiting to be saved.
 */
export function checkDevices(kind: Kind, { before, theirs, times, requestedAt }: MergedSchedules): void {
  const state = getState();
  const [mine, now] = [before, state].map(homeLists[kind].select) as [object[], object[]];
  const [ours, others, held] = [byId(kind, mine), byId(kind, theirs), byId(kind, now)];
  const check = (id: string, version: object | undefined) => {
    const overruled = version as (Routine & Timer) | undefined;
    if (!isDeepEqual(overruled, held.get(id)))
      dispatch(scheduleOverruledSignal({ kind, id: Number(id), overruled }));
  };
  const isFromPhone = requestedAt === undefined;
  const recentHere = findRecentChanges(before, kind).own;
  const recentElsewhere = findRecentChanges(state, kind, times ?? {}).others;

  for (const id of recentHere) check(id, ours.get(id));
  for (const id of findChanged(kind, theirs, now)) {
    const isUnknownThere = isFromPhone && held.has(id) !== others.has(id);
    if (beginsToWait(kind, id, others.get(id)) || isUnknownThere || recentElsewhere.includes(id))
      check(id, others.get(id));
  }
  if (!isFromPhone) for (const [id, version] of endWaiting(kind)) check(id, version);

  const known = getSettingsSync(state).times[kind] ?? {};
  for (const id of findChanged(kind, mine, now))
    dispatch(scheduleChangedSignal({ kind, id: Number(id), changedAt: latestOf(known[id] ?? {}) }));
}

/**
 * Changes to schedules that this phone couldn't save in the cloud for a while, by change time. Each entry contains the
 * cloud's older version, which other phones may send to the devices in the meantime. So the devices are checked when an
 * entry is added, and again when it is removed.
 */
const waiting: Record<Kind, Map<number, [id: string, version: object | undefined]>> = {
  routines: new Map(),
  timers: new Map(),
};

const timesOfUnsaved = (kind: Kind, id: string): number[] =>
  Object.values(ownEntry(getSettingsSync(getState()).unsaved[kind] ?? {}, id) ?? {});

function beginsToWait(kind: Kind, id: string, version: object | undefined): boolean {
  const time = timesOfUnsaved(kind, id).find((time) => ageOf(time, cloudTime()) > getReadLag());
  if (time === undefined || waiting[kind].has(time)) return false;
  waiting[kind].set(time, [id, version]);
  return true;
}

function endWaiting(kind: Kind): [id: string, version: object | undefined][] {
  const taken = [...waiting[kind]].filter(([time, [id]]) => !timesOfUnsaved(kind, id).includes(time));
  for (const [time] of taken) waiting[kind].delete(time);
  return taken.map(([, each]) => each);
}

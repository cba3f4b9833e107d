import type { UnknownAction } from '@reduxjs/toolkit';
import { isGone, type ListTimes } from '#/core/changeTimes';
import { isRecord } from '#/core/isRecord';
import { generateRandomInteger, getFirstAvailableNumber } from '#/core/numbers';
import { ownEntry } from '#/core/ownEntry';
import { dispatch, getState } from '#/core/store/storeAccess';
import { useDeviceStateStore } from '../../connections/deviceStateStore';
import { useCloudHealthCheckStore } from '../api/cloudHealthCheck';
import { homeLists, type KeptName, keptLists, type ListRules } from '../document/homeLists';
import { entriesKeptAside, idsKeptAside } from '../document/settingsRecords';
import { findLateChanges, getSettingsSync } from './settingsSyncSlice';
import type { Move } from './syncSignals';

/** The slots that devices keep for routines and timers, and the numbers by which they name what plays. */
const ranges = {
  routines: [201, 299],
  timers: [1, 99],
  effects: [100, 299],
  /** The effects of air purifiers. The ranges overlap: all effects count for both. */
  scenarios: [200, 399],
} as const;

type Numbered = keyof typeof ranges;

/** Every effect that is named in there, at whatever depth. */
function findSceneIds(value: unknown): number[] {
  if (Array.isArray(value)) return value.flatMap(findSceneIds);
  if (!isRecord(value)) return [];
  return Object.entries(value).flatMap(([name, entry]) =>
    name !== 'sceneId' ? findSceneIds(entry) : typeof entry === 'object' ? [] : Number(entry),
  );
}

/** What runs by itself would otherwise play an effect that has got the number of a removed one. */
const findScheduledEffects = (): number[] =>
  (['routines', 'timers', 'automations'] as const).flatMap((name) =>
    findSceneIds([homeLists[name].select(getState()), entriesKeptAside(name)]),
  );

/** A device may go on with an effect that was removed: one that gets its number would be shown as running there. */
const findPlayedEffects = () =>
  Object.values(useDeviceStateStore.getState().deviceState).map(({ active_scene }) => active_scene);

/**
 * The lowest free number, or any of them while the cloud is away: another phone may just be giving one away, too, and a
 * device would keep only the later record.
 */
function chooseNumber([first, last]: readonly [number, number], used: readonly number[]): number {
  const lowest = getFirstAvailableNumber(first, last, used);
  if (useCloudHealthCheckStore.getState().isConnected) return lowest;
  const numbers = Array.from({ length: last - lowest + 1 }, (_, index) => lowest + index);
  const free = numbers.filter((number) => !used.includes(number));
  return free[generateRandomInteger(free.length) - 1]!;
}

/** For a new record. The numbers of those that a newer app wrote and this one can't read count as taken. */
export function findFreeNumber(kind: Numbered): number {
  const name = kind === 'scenarios' ? 'effects' : kind;
  const records = keptLists[name].select(getState()) as readonly { id: number }[];
  const hidden = name === 'effects' ? findScheduledEffects() : idsKeptAside(name).map(Number);
  const taken = [...records.map(({ id }) => id), ...hidden];
  // Devices may have yet to hear, from any phone, of what had a number.
  const { own, others } = findLateChanges(getState(), name);
  const told = Object.keys(getSettingsSync(getState()).times[name] ?? {}).filter((id) => isTaken(name, id));
  const played = name === 'effects' ? findPlayedEffects() : [];
  const resting = [...own, ...others, ...told, ...played].map(Number);
  try {
    return chooseNumber(ranges[kind], [...taken, ...resting]);
  } catch {
    return chooseNumber(ranges[kind], taken);
  }
}

/** Whether somebody has just told of a record with that number, which may have yet to arrive. */
export function isTaken(name: KeptName, id: string | number): boolean {
  const rules: ListRules = keptLists[name];
  const list: ListTimes = getSettingsSync(getState()).times[name] ?? {};
  const times = ownEntry(list, id);
  return Boolean(rules.isNumbered) && times?.made !== undefined && !isGone(times, times.removed);
}

/** A free number for one more effect of that kind. */
export const findNumberFor = (effect: object): number =>
  findFreeNumber('air_purifier' in effect && effect.air_purifier ? 'scenarios' : 'effects');

/** Gives records whose numbers belong to others the next free ones. The store has the others by now. */
export const moveAside = <R extends { id: number }>(
  displaced: readonly R[],
  findNumber: (record: R) => number,
  add: (record: R) => UnknownAction,
): Move[] =>
  displaced.map((record) => {
    const to = findNumber(record);
    dispatch(add({ ...record, id: to }));
    return { from: record.id, to };
  });

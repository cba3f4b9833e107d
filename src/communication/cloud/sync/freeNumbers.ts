import type { UnknownAction } from '@reduxjs/toolkit';
import { type ListTimes, wasRemoved } from '#/core/changeTimes';
import { isRecord } from '#/core/isRecord';
import { generateRandomInteger, getFirstAvailableNumber } from '#/core/numbers';
import { ownEntry } from '#/core/ownEntry';
import { dispatch, getState } from '#/core/store/storeAccess';
import { useDeviceStateStore } from '../../connections/deviceStateStore';
import { useCloudHealthCheckStore } from '../api/cloudHealthCheck';
import { homeLists, type ListRules, type SyncedListName, syncedLists } from '../document/homeLists';
import { entriesKeptAside, idsKeptAside } from '../document/settingsRecords';
import { findRecentChanges, getSettingsSync } from './settingsSyncSlice';
import type { Move } from './syncSignals';

/**
 * The numbers that new records can get. Devices use them for the slots of routines and timers, and to report which
 * effect is playing.
 */
const ranges = {
  routines: [201, 299],
  timers: [1, 99],
  effects: [100, 299],
  /**
   * The effects of air purifiers. This range overlaps with `effects`, so a new number must be free in both lists.
   */
  scenarios: [200, 399],
} as const;

type Numbered = keyof typeof ranges;

/** Returns the numbers of all effects that a value refers to, at any depth. */
function findSceneIds(value: unknown): number[] {
  if (Array.isArray(value)) return value.flatMap(findSceneIds);
  if (!isRecord(value)) return [];
  return Object.entries(value).flatMap(([name, entry]) =>
    name !== 'sceneId' ? findSceneIds(entry) : typeof entry === 'object' ? [] : Number(entry),
  );
}

/**
 * Returns the numbers of all effects that routines, timers and automations refer to, including removed effects. If a
 * new effect got the number of a removed one, it would be played instead.
 */
const findScheduledEffects = (): number[] =>
  (['routines', 'timers', 'automations'] as const).flatMap((name) =>
    findSceneIds([homeLists[name].select(getState()), entriesKeptAside(name)]),
  );

/**
 * Returns the numbers of the effects that devices are playing, including removed effects. If a new effect got the
 * number of a removed one, it would be shown as playing.
 */
const findPlayedEffects = () =>
  Object.values(useDeviceStateStore.getState().deviceState).map(({ active_scene }) => active_scene);

/**
 * Returns the lowest free number, or a random one while the cloud is down. Without the cloud, another phone may be
 * assigning a number at the same time. If both chose the same one, devices would keep only the later record.
 */
function chooseNumber([first, last]: readonly [number, number], used: readonly number[]): number {
  const lowest = getFirstAvailableNumber(first, last, used);
  if (useCloudHealthCheckStore.getState().isConnected) return lowest;
  const numbers = Array.from({ length: last - lowest + 1 }, (_, index) => lowest + index);
  const free = numbers.filter((number) => !used.includes(number));
  return free[generateRandomInteger(free.length) - 1]!;
}

/** The numbers of records that only a newer app can read count as taken. */
export function findFreeNumber(kind: Numbered): number {
  const name = kind === 'scenarios' ? 'effects' : kind;
  const records = syncedLists[name].select(getState()) as readonly { id: number }[];
  const hidden = name === 'effects' ? findScheduledEffects() : idsKeptAside(name).map(Number);
  const taken = [...records.map(({ id }) => id), ...hidden];
  // If possible, avoid numbers that were in use until recently: devices may not know of the change yet.
  const { own, others } = findRecentChanges(getState(), name);
  const reserved = Object.keys(getSettingsSync(getState()).times[name] ?? {}).filter((id) =>
    isTaken(name, id),
  );
  const played = name === 'effects' ? findPlayedEffects() : [];
  const resting = [...own, ...others, ...reserved, ...played].map(Number);
  try {
    return chooseNumber(ranges[kind], [...taken, ...resting]);
  } catch {
    return chooseNumber(ranges[kind], taken);
  }
}

/** Whether a record has this number, according to the change times. These may arrive before the record itself. */
export function isTaken(name: SyncedListName, id: string | number): boolean {
  const rules: ListRules = syncedLists[name];
  const list: ListTimes = getSettingsSync(getState()).times[name] ?? {};
  const times = ownEntry(list, id);
  return Boolean(rules.isNumbered) && times?.made !== undefined && !wasRemoved(times, times.removed);
}

export const findNumberFor = (effect: object): number =>
  findFreeNumber('air_purifier' in effect && effect.air_purifier ? 'scenarios' : 'effects');

/**
 * Adds records to the store again with free numbers, because their old numbers belong to other records. The other
 * records must be in the store first, so that their numbers count as taken.
 */
export const renumberRecords = <R extends { id: number }>(
  displaced: readonly R[],
  findNumber: (record: R) => number,
  add: (record: R) => UnknownAction,
): Move[] =>
  displaced.map((record) => {
    const to = findNumber(record);
    dispatch(add({ ...record, id: to }));
    return { from: record.id, to };
  });

import { isDeepEqual } from '#/core/isDeepEqual';
import type { StoreState } from '#/core/store/storeAccess';
import { MUSIC_SYNC_DEFAULT_NETWORK_PORT } from '#/devices/effects/musicSyncSlice';
import { type Facts, factsOf, withoutRemovedPlace } from '../Ledger';
import { type Kind, listsInStore, normalizeHome } from '../normalizeHome';
import type { Shared } from './VirtualCloud';

/** The end of a timer that isn't running. */
const NONE = 'none';
const isTimerEnd = (field: string): boolean => field.endsWith(' end');

/** Everything that phones share. Two of the app's own settings are included as a sample. */
export type SharedHome = Record<Kind | 'settings', object>;

/**
 * By how many milliseconds the cloud time of two phones may differ. A phone that hasn't had a quick response from the
 * cloud yet doesn't know the time more precisely.
 */
export const MAX_TIME_DIFFERENCE_MS = 6000;

const settingsWith = (port: unknown, isAlexaLinked: unknown) => ({
  settings: [{ id: 'app', port, isAlexaLinked }],
});

export const homeInStore = (state: StoreState): SharedHome => ({
  ...listsInStore(state),
  ...settingsWith(state.musicSync.network.broadcastPort, state.app.isAlexaLinked),
});

export function homeInCloud({ settings, effects }: Shared): SharedHome {
  const { configuration, ...lists } = settings;
  const { broadcastPort = MUSIC_SYNC_DEFAULT_NETWORK_PORT } = (configuration.music ?? {}) as Record<
    string,
    unknown
  >;
  return { ...lists, effects, ...settingsWith(broadcastPort, configuration.isAlexaLinked ?? false) };
}

export function factsIn(home: SharedHome): Facts {
  const tidy = normalizeHome(home);
  const ends = tidy.timers.map(
    ({ name, runningUntil }) => [`timers/${name} end`, String(runningUntil || NONE)] as const,
  );
  return new Map([...factsOf(tidy), ...ends, ['port for music', String(tidy.settings[0]!.port)]]);
}

/**
 * Returns what a value should be now if no user has changed it: a timer may have ended, or a room may have been
 * removed.
 */
export const getCurrentValue = (
  facts: Facts,
  field: string,
  value: string | undefined,
): string | undefined =>
  isTimerEnd(field) && Number(value) < Date.now() + MAX_TIME_DIFFERENCE_MS
    ? NONE
    : withoutRemovedPlace(facts, field, value);

/** The ids of each list, in the order in which it is shown. Schedules are always sorted by their numbers. */
const sortOrderOf = ({ routines: _, timers: __, ...lists }: SharedHome) =>
  Object.fromEntries(
    Object.entries(lists).map(([kind, list]) => [
      kind,
      Object.values(list).map(({ id, localDeviceId }: Record<string, unknown>) => id ?? localDeviceId),
    ]),
  );

const findMissing = (one: readonly object[], other: readonly object[]) =>
  one.filter((record) => !other.some((each) => isDeepEqual(record, each)));

/** Returns the differences between a phone's home and the cloud's, including the order of lists. */
export function findDifferences(name: string, shown: SharedHome, stored: SharedHome): string[] {
  const [own, others] = [normalizeHome(shown), normalizeHome(stored)];
  const differences = (Object.keys(stored) as (keyof SharedHome)[]).flatMap((kind) => {
    const [surplus, missing] = [findMissing(own[kind], others[kind]), findMissing(others[kind], own[kind])];
    if (surplus.length + missing.length === 0) return [];
    return `${name} has ${JSON.stringify(surplus)}, but the cloud has ${JSON.stringify(missing)}`;
  });
  const [order, othersOrder] = [sortOrderOf(shown), sortOrderOf(stored)];
  return differences.length > 0 || isDeepEqual(order, othersOrder)
    ? differences
    : [`${name} has the order ${JSON.stringify(order)}, but the cloud has ${JSON.stringify(othersOrder)}`];
}

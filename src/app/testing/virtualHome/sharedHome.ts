import { sameData } from '#/core/sameData';
import type { StoreState } from '#/core/store/storeAccess';
import { MUSIC_SYNC_DEFAULT_NETWORK_PORT } from '#/devices/effects/musicSyncSlice';
import { type Facts, factsOf, leftIn } from '../Ledger';
import { type Kind, listsInStore, tidyHome } from '../tidyHome';
import type { Shared } from './VirtualCloud';

/** What a timer that stands still says of its end. */
const NONE = 'none';
const isEnd = (thing: string): boolean => thing.endsWith(' end');

/** All that phones share. Of the app's own settings, two stand for the others. */
export type SharedHome = Record<Kind | 'settings', object>;

/**
 * By so much two phones may differ about the time of the home: who has yet to get a quick answer of the cloud knows it
 * no better than that.
 */
export const APART_MS = 6000;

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
  const tidy = tidyHome(home);
  const ends = tidy.timers.map(
    ({ name, runningUntil }) => [`timers/${name} end`, String(runningUntil || NONE)] as const,
  );
  return new Map([...factsOf(tidy), ...ends, ['port for music', String(tidy.settings[0]!.port)]]);
}

/** What becomes of what somebody has done, without anybody doing anything to it. */
export const asOfNow = (facts: Facts, thing: string, value: string | undefined): string | undefined =>
  isEnd(thing) && Number(value) < Date.now() + APART_MS ? NONE : leftIn(facts, thing, value);

/** The ids of each list as it is shown. Schedules always go by their numbers. */
const orderOf = ({ routines: _, timers: __, ...lists }: SharedHome) =>
  Object.fromEntries(
    Object.entries(lists).map(([kind, list]) => [
      kind,
      Object.values(list).map(({ id, localDeviceId }: Record<string, unknown>) => id ?? localDeviceId),
    ]),
  );

const lacking = (one: readonly object[], other: readonly object[]) =>
  one.filter((record) => !other.some((each) => sameData(record, each)));

/** What a phone shows otherwise than the cloud has it, be it only in another order. */
export function findDifferences(name: string, shown: SharedHome, held: SharedHome): string[] {
  const [own, others] = [tidyHome(shown), tidyHome(held)];
  const differences = (Object.keys(held) as (keyof SharedHome)[]).flatMap((kind) => {
    const [surplus, missing] = [lacking(own[kind], others[kind]), lacking(others[kind], own[kind])];
    if (surplus.length + missing.length === 0) return [];
    return `${name} has ${JSON.stringify(surplus)}, and the cloud ${JSON.stringify(missing)}`;
  });
  const [order, othersOrder] = [orderOf(shown), orderOf(held)];
  return differences.length > 0 || sameData(order, othersOrder)
    ? differences
    : [`${name} has the order ${JSON.stringify(order)}, and the cloud ${JSON.stringify(othersOrder)}`];
}

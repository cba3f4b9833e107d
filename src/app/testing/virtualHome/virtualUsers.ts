import { afterEach, beforeEach, expect } from 'vitest';
import { mapEntries } from '#/core/mapEntries';
import { type Kind, normalizeHome } from '../normalizeHome';
import type { VirtualCloud } from './VirtualCloud';
import { VirtualHome } from './VirtualHome';
import { VirtualUser } from './VirtualUser';
import { startVirtualTime } from './virtualTime';

/**
 * The cloud of the current test, and three users who share a home. If a test file imports this module, each of its
 * tests gets a new home with the records of `firstHome.ts`, and time only passes with `passTime`.
 */
export let cloud: VirtualCloud;
export let alice: VirtualUser;
export let bob: VirtualUser;
export let carol: VirtualUser;
let home: VirtualHome;
let endVirtualTime: () => void;

beforeEach(async () => {
  endVirtualTime = startVirtualTime(1);
  home = new VirtualHome();
  cloud = home.cloud;
  alice = new VirtualUser('Alice', home);
  bob = new VirtualUser('Bob', home);
  carol = new VirtualUser('Carol', home);
  await home.start();
});
afterEach(() => {
  home.end();
  endVirtualTime();
});

/** A home as the cloud has it, or as a phone shows it. Each list is in the order of its ids. */
type HomeVersion = Record<Kind | 'settings' | 'runningTimers', Record<string, unknown>[]>;

/** The expected lists. A record is given by its name, or as an object with the fields that matter. */
export type ExpectedHome = Partial<Record<keyof HomeVersion, (string | object)[]>>;

/**
 * Ends all troubles, and waits until everything has been synced. Expects that the cloud and all phones then have the
 * same lists, and that no phone sends any more requests.
 */
export async function expectEverywhere(expected: ExpectedHome): Promise<void> {
  await untilSynced();
  expectNow(expected);
}

/** Expects that the cloud and all phones have the same lists at this moment. */
export function expectNow(expected: ExpectedHome): void {
  const lists = mapEntries(expected, (list, kind) => {
    const nameField = kind === 'effects' ? 'label' : 'name';
    return list?.map((record) => (typeof record === 'string' ? { [nameField]: record } : record));
  });
  for (const version of readVersions()) expect(version).toMatchObject(lists);
}

/** Ends all troubles, and waits until everything has been synced. Returns the homes of the cloud and of all phones. */
export async function untilSynced(): Promise<HomeVersion[]> {
  expect(await home.settle(), 'requests after everything has been synced').toBe(0);
  return readVersions();
}

const readVersions = (): HomeVersion[] =>
  home.versions.map((version) => {
    const lists = mapEntries(normalizeHome(version), sortById) as HomeVersion;
    return { ...lists, runningTimers: lists.timers.filter(({ runningUntil }) => runningUntil) };
  });

function sortById(records: Record<string, unknown>[]): Record<string, unknown>[] {
  const idOf = ({ id, localDeviceId }: Record<string, unknown>) => String(id ?? localDeviceId);
  return records.toSorted((one, other) => idOf(one).localeCompare(idOf(other)));
}

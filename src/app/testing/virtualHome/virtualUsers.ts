import { expect } from 'vitest';
import { mapEntries } from '#/core/mapEntries';
import { type Kind, normalizeHome } from '../normalizeHome';
import type { VirtualCloud } from './VirtualCloud';
import { userNames, VirtualHome } from './VirtualHome';
import { VirtualUser } from './VirtualUser';
import { MINUTE, passTime, startVirtualTime } from './virtualTime';

/*
 * Three users who share a home, in simulated time. Their phones run the app's store and its sync with the cloud, but have
 * no real connections, files or lamps. Tests that need those use `phonesOfOneCloud.ts`.
 */

/** The cloud of the current test, and the users. Call `startSharedHome` before each test. */
export let cloud: VirtualCloud;
export let alice: VirtualUser;
export let bob: VirtualUser;
export let carol: VirtualUser;
let home: VirtualHome;

/**
 * Starts the phones of three users in a new home with the records of `firstHome.ts`. Time only passes when a test waits
 * for something. Returns a function that ends everything.
 */
export async function startSharedHome(): Promise<() => void> {
  const endVirtualTime = startVirtualTime(1);
  home = new VirtualHome();
  cloud = home.cloud;
  alice = new VirtualUser('Alice', home);
  bob = new VirtualUser('Bob', home);
  carol = new VirtualUser('Carol', home);
  await home.start();
  return () => {
    home.end();
    endVirtualTime();
  };
}

/**
 * Lets a phone save a change that no test checks, with its time. Before that, the cloud has no times of changes, and
 * phones can't tell whether a missing record was removed or lost.
 */
export async function saveFirstTimes(): Promise<void> {
  alice.renameGroup('Group 1', 'First group');
  await letPhonesSync();
}

/** Gives all phones more than enough time to sync their changes. */
export const letPhonesSync = (): Promise<unknown> => passTime(MINUTE);

/** A home as the cloud has it, or as a phone shows it. Each list is in the order of its ids. */
type HomeVersion = Record<Kind | 'settings' | 'runningTimers', Record<string, unknown>[]>;

/** The expected lists. A record is given by its name, or as an object with the fields that matter. */
type ExpectedHome = Partial<Record<keyof HomeVersion, (string | object)[]>>;

/**
 * Ends all troubles, and waits until everything has been synced. Expects that the cloud then has these lists, that all
 * phones show the same home as the cloud, including all other lists, and that no phone sends any more requests.
 */
export async function expectEverywhere(expected: ExpectedHome): Promise<void> {
  expect(await home.settle(), 'requests after everything has been synced').toBe(0);
  const [inCloud, ...onPhones] = readVersions();
  expect(inCloud).toMatchObject(toRecords(expected));
  for (const [index, version] of onPhones.entries())
    expect(version, `the home on ${userNames[index]}’s phone`).toEqual(inCloud);
}

/** Like `expectEverywhere`, but compares only the names in one list, and ignores their order. */
export async function expectNamesEverywhere(kind: keyof HomeVersion, names: string[]): Promise<void> {
  await expectEverywhere({});
  const [inCloud] = readVersions();
  expect(inCloud![kind].map(({ name, label }) => name ?? label).sort()).toEqual(names.toSorted());
}

/** Expects that the cloud has these lists at this moment. */
export function expectInCloud(expected: ExpectedHome): void {
  expect(readVersions()[0]).toMatchObject(toRecords(expected));
}

const toRecords = (expected: ExpectedHome) =>
  mapEntries(expected, (list, kind) => {
    const nameField = kind === 'effects' ? 'label' : 'name';
    return list?.map((record) => (typeof record === 'string' ? { [nameField]: record } : record));
  });

const readVersions = (): HomeVersion[] =>
  home.versions.map((version) => {
    const lists = mapEntries(normalizeHome(version), sortById) as HomeVersion;
    return { ...lists, runningTimers: lists.timers.filter(({ runningUntil }) => runningUntil) };
  });

function sortById(records: Record<string, unknown>[]): Record<string, unknown>[] {
  const idOf = ({ id, localDeviceId }: Record<string, unknown>) => String(id ?? localDeviceId);
  return records.toSorted((one, other) => idOf(one).localeCompare(idOf(other)));
}

import { expect } from 'vitest';
import { createTeaTimer, createWakeupRoutine } from '#/control/testing/schedules';
import { mapEntries } from '#/core/mapEntries';
import { ProductIds } from '#/core/productIds';
import { createRoom } from '#/devices/testing/records';
import { createRecord } from '../../../../simulated-home/household';
import { createAutomation, createEffect } from '../newRecords';
import { homeInCloud, homeOnPhone, type WholeHome } from '../wholeHome';
import { startVirtualUser, type VirtualUser } from './startVirtualUser';
import { type Shared, VirtualCloud } from './VirtualCloud';
import { MINUTE, passTime, startVirtualTime } from './virtualTime';

/*
 * Three users who share a home, in simulated time: days pass in a moment, and each run is the same. Their phones run the
 * app's store and its sync with the cloud. If real connections, files or lamps matter, use `phonesAtHome.ts` instead.
 *
 * Time only passes while a test awaits `passTime`, or a function that calls it: `untilDone`, `letPhonesSync` and so on. So
 * - a promise that needs the cloud has to be awaited with `untilDone`: `await untilDone(alice.addEffect('Fire'))`,
 * - phones send nothing between two lines of a test. If Bob changes something, and the next line is
 *   `await bob.holdNext('save')`, this holds the save of that change.
 *
 * `alice.untilSaved()` waits until the cloud has her changes, and `letPhonesSync()` until the other phones have them, too.
 * `expectInCloud` checks what the cloud has now, and `expectInTheEnd` what the cloud and all phones have after some time.
 *
 * A test can disturb
 * - the connection of one phone: `alice.goOffline()`, `alice.blockSaves()` and so on, or `alice.setConditions`,
 * - one kind of request from all phones: `cloud.faults`,
 * - what the cloud stores: `cloud.storedAccount` once, or `cloud.rewrite` after each change,
 * - a single message: `alice.holdNext`, or `interceptRequests` for anything else.
 */

/** The cloud of the current test, and the users. Call `startSharedHome` before each test. */
export let cloud: VirtualCloud;
export let alice: VirtualUser;
export let bob: VirtualUser;
export let carol: VirtualUser;

/**
 * Starts the phones of three users in a new home. It has three records of each kind: 'Room 1' to 'Room 3', 'Lamp 1' to
 * 'Lamp 3', and so on. Each seed gives other random numbers. Returns a function that ends everything.
 */
export async function startSharedHome(seed = 1): Promise<() => void> {
  const endVirtualTime = startVirtualTime(seed);
  cloud = new VirtualCloud(createFirstHome());
  alice = await startVirtualUser('Alice', cloud);
  bob = await startVirtualUser('Bob', cloud);
  carol = await startVirtualUser('Carol', cloud);
  await passTime(8000);
  return () => {
    for (const user of [alice, bob, carol]) user.stop();
    endVirtualTime();
  };
}

/** Rooms, groups, devices and automations have their first name as their id. */
function createFirstHome(): Shared {
  const numbers = [1, 2, 3];
  const refs = numbers.map((number) => ({
    localDeviceId: `Lamp ${number}`,
    cloudDeviceId: `cloud-lamp-${number}`,
    productId: ProductIds.E27_RGB,
  }));
  return {
    settings: {
      devices: refs.map((ref) => {
        const model = { productId: ref.productId, hardwareRevision: '3', firmwareVersion: 'V1.1.1.310' };
        return { ...createRecord('virtual', { name: ref.localDeviceId, ...model }), ...ref };
      }),
      rooms: numbers.map((number) => ({ ...createRoom(`Room ${number}`, []), devices: [refs[number - 1]!] })),
      deviceGroups: numbers.map((number) => ({
        id: `Group ${number}`,
        name: `Group ${number}`,
        type: 'group',
        devices: refs.toSpliced(number - 1, 1), // the other two lamps
      })),
      routines: numbers.map((number) =>
        createWakeupRoutine([`Lamp ${number}`], { id: 200 + number, name: `Routine ${number}` }),
      ),
      timers: numbers.map((number) =>
        createTeaTimer([`Lamp ${number}`], { id: number, name: `Timer ${number}` }),
      ),
      automations: numbers.map((number) => createAutomation(`Automation ${number}`)),
      configuration: { locale: '' },
    },
    effects: numbers.map((number) => createEffect(149 + number, `Effect ${number}`)),
  };
}

/**
 * Lets a phone save a change that no test checks, with its time. Before that, the cloud has no times of changes, and
 * phones can't tell whether a missing record was removed or lost.
 */
export async function saveFirstTimes(): Promise<void> {
  alice.changeGroup('Group 1', { name: 'First group' });
  await letPhonesSync();
}

/** Gives all phones more than enough time to sync their changes. */
export const letPhonesSync = (): Promise<unknown> => passTime(MINUTE);

/** The expected lists. A record is given by its name, or as an object with the fields that matter. */
type ExpectedLists = Partial<Record<keyof Omit<WholeHome, 'settings'>, (string | object)[]>>;

/**
 * Lets phones sync, and expects that the cloud then has these lists. After that, opens all apps, ends the `Conditions` of
 * all phones, and lets them read the home again. Expects that the cloud still has these lists, that all phones show the
 * same home as the cloud, including all other lists, and that no phone sends any more requests.
 *
 * All phones read the home again. So if a test is about what phones are notified of, check that before. What a test has
 * changed in the cloud itself stays, for example with `cloud.faults` or `cloud.rewrite`.
 */
export async function expectInTheEnd(expected: ExpectedLists = {}): Promise<void> {
  await letPhonesSync();
  expectInCloud(expected); // Later, phones that were closed or offline could correct the cloud.

  for (const user of [alice, bob, carol]) {
    if (!user.isOpen) await user.reopenApp();
    user.setConditions(undefined);
    user.openChannel();
  }
  await passTime(2 * MINUTE);
  const requests = await watchRequests(10 * MINUTE);

  expectInCloud(expected, 'the home in the cloud after all phones have read it again');
  for (const { name, getState } of [alice, bob, carol])
    expect(homeOnPhone(getState()), `the home on ${name}’s phone`).toEqual(homeInCloud(cloud.storedAccount));
  expect(requests, 'requests after everything has been synced').toEqual([]);
}

/** Lets this time pass. Returns the requests that phones send in it, such as "Alice POST /settings". */
export async function watchRequests(duration: number): Promise<string[]> {
  const requestsBefore = cloud.requests.length;
  await passTime(duration);
  return cloud.requests.slice(requestsBefore);
}

/** Expects that the cloud has these lists at this moment. */
export function expectInCloud(expected: ExpectedLists, description = 'the home in the cloud'): void {
  const home = homeInCloud(cloud.storedAccount);
  const stored = mapEntries(expected, (records, list) =>
    home[list as keyof ExpectedLists].map((record, index) =>
      typeof records![index] === 'object' ? record : (record.name ?? record.label),
    ),
  );
  expect(stored, description).toMatchObject(expected);
}

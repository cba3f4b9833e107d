import { expect, it, onTestFailed, vi } from 'vitest';
import { createRandom } from '#/communication/managers/testing/createRandom';
import { delayRequests } from './testing/cloudTroubles';
import { createSmallHome } from './testing/createSmallHome';
import { getSlotCommands, schedulesAccordingToCloud, schedulesOnDevices } from './testing/deviceSlots';
import { OfflineChanges } from './testing/OfflineChanges';
import { home, startPhone, untilSynced } from './testing/phonesOfOneCloud';
import { RandomUsers } from './testing/RandomUsers';
import { homeInCloud, homeOf } from './testing/wholeHome';

/*
 * Three users change the same small home at random, so that their changes often conflict. To try other changes, set the
 * seed of the random numbers: SEED=7 npx vitest --project unit src/app/threePhones.test.ts
 */
const seed = Number(process.env.SEED ?? 35);

// Lamps can store the times of routines in UTC, and the cloud has those of the phones. Here, both are the same.
vi.stubEnv('TZ', 'UTC');

it(`three phones that were offline end up with one home that has all their changes (seed ${seed})`, async () => {
  const random = createRandom(7919 * seed); // similar seeds would begin with similar numbers
  const pickAtRandom = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)]!;
  const changes = new OfflineChanges(pickAtRandom); // picks the records that each user changes
  await createSmallHome();
  const users = [
    { name: 'Alice', phone: await startFastPhone() },
    { name: 'Bob', phone: await startFastPhone() },
    { name: 'Carol', phone: await startFastPhone() },
  ];

  for (const user of users) {
    await user.phone.goOffline();
    changes.renameMoveRemoveAndCreateRecords(user);
  }

  // All phones upload their changes at the same time, and the requests arrive in random order.
  delayRequests(() => 1000 * random());
  for (const { phone } of users) phone.goOnline();
  // Automations and effects can only be created online.
  await Promise.all(users.map((user) => changes.createAutomationAndEffect(user)));
  await untilSynced(...users.map(({ phone }) => phone));

  // Lists each lost change in words, such as 'timers/3 has the name "Tea" instead of "Alice timers"'.
  expect(changes.findLost(homeInCloud())).toEqual([]);
  for (const { phone } of users) expect(homeOf(phone)).toEqual(homeInCloud());
}, 240_000);

it(`three phones that are often closed or offline undo no later changes (seed ${seed})`, async () => {
  await createSmallHome();
  const users = new RandomUsers(seed);
  // Each line begins with its time. Lamps store schedules in numbered slots, and the log also shows these commands.
  onTestFailed(() => console.log([...users.log, ...getSlotCommands()].sort().join('\n')));

  // The users add, change and remove records of all kinds, start timers, and set up lamps again. In between, they close
  // their apps or go offline. The cloud is slow, and often returns an outdated home.
  await users.startPhones();
  await users.changeHomeAtRandom({ milliseconds: 35_000 });
  await users.openAppsAndSync();

  await vi.waitFor(() => {
    for (const phone of users.phones) expect(homeOf(phone), 'home on a phone').toEqual(homeInCloud());
    expect(schedulesOnDevices(), 'schedules on the lamps').toEqual(schedulesAccordingToCloud());
    // Each setup gives a lamp a new key.
    expect(deviceKeysInCloud(), 'keys in the cloud').toEqual(deviceKeysOnDevices());
  });
  expect(users.findUndoneChanges()).toEqual([]); // names each change and its user
}, 240_000);

/** Starts a phone that waits 3 seconds for requests in flight, and 0.4 between uploads. In the app, it is 15 and 2. */
const startFastPhone = () => startPhone({ settling: 3000, uploadRest: 400 });

const deviceKeysOnDevices = () =>
  Object.fromEntries(home.devices.map(({ deviceId, record }) => [deviceId, record.accessToken]));
const deviceKeysInCloud = () =>
  Object.fromEntries(
    homeInCloud().devices.map(({ localDeviceId, accessToken }) => [localDeviceId, accessToken]),
  );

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
 * The timing differs in each run, so the same seed may not repeat a failure. To repeat it exactly, write its steps as a
 * test with virtual time, as in `incompleteResponses.test.ts`.
 */
const seed = Number(process.env.SEED ?? 35);

vi.setConfig({ testTimeout: 240_000 }); // long enough for busy machines

vi.stubEnv('TZ', 'UTC'); // the time zone of some lamps, so that their schedules can be compared with the cloud's

it(`three phones that made random changes offline end up with one home that has them all (seed ${seed})`, async () => {
  const random = createRandomFromSeed();
  const changes = new OfflineChanges(random);
  onTestFailed(() => console.log(changes.log.join('\n')));
  await createSmallHome();
  const users = [
    { name: 'Alice', phone: await startFastPhone() },
    { name: 'Bob', phone: await startFastPhone() },
    { name: 'Carol', phone: await startFastPhone() },
  ];

  for (const user of users) {
    await user.phone.goOffline();
    // The records are rooms, devices, groups, routines and timers. Two users may change the same one.
    changes.renameMoveRemoveAndCreateRecords(user);
  }

  // All phones upload their changes at the same time, and the requests arrive in random order.
  delayRequests(() => 1000 * random());
  for (const { phone } of users) phone.goOnline();
  // At the same time, each user creates an automation and an effect, which isn't possible offline.
  await Promise.all(users.map((user) => changes.createAutomationAndEffect(user)));
  await untilSynced(...users.map(({ phone }) => phone));

  // Each lost change is a sentence, such as 'rooms/1 is back'. If two users have changed the same field, either change may
  // win.
  expect(changes.findLost(homeInCloud())).toEqual([]);
  for (const { name, phone } of users)
    expect(homeOf(phone), `home on ${name}’s phone`).toEqual(homeInCloud());
});

it(`after random changes, closed apps and lost connections, three phones have the latest changes (seed ${seed})`, async () => {
  await createSmallHome();
  const users = new RandomUsers(seed);
  onTestFailed(() => printWhatHappened(users));

  await users.startPhones();
  // The users change records of all kinds, start timers, and set up lamps again. The cloud is slow, and often returns an
  // outdated home.
  await users.changeHomeCloseAppsAndGoOffline({ milliseconds: 35_000 });
  await users.openAppsAndSync();

  await vi.waitFor(() => {
    for (const phone of users.phones) expect(homeOf(phone), 'home on a phone').toEqual(homeInCloud());
    expect(schedulesOnDevices(), 'schedules on the lamps').toEqual(schedulesAccordingToCloud());
    // Each setup gives a lamp a new key, without which the app couldn't control the lamp.
    expect(deviceKeysInCloud(), 'keys in the cloud').toEqual(deviceKeysOnDevices());
  });
  expect(users.findUndoneChanges()).toEqual([]); // the fields that have lost the latest change of a user
});

/** The seed is multiplied, because similar seeds begin with similar numbers. */
const createRandomFromSeed = () => createRandom(7919 * seed);

/** Prints what the users did, and which commands the lamps got for their schedules. Each line begins with its time. */
const printWhatHappened = (users: RandomUsers) =>
  console.log([...users.log, ...getSlotCommands()].sort().join('\n'));

/** Starts a phone that waits less than the real app, so that the test is faster. */
const startFastPhone = () =>
  startPhone({
    settling: 3000, // for requests in flight, instead of 15 seconds
    uploadRest: 400, // between two uploads, instead of 2 seconds
  });

const deviceKeysOnDevices = () =>
  Object.fromEntries(home.devices.map(({ deviceId, record }) => [deviceId, record.accessToken]));
const deviceKeysInCloud = () =>
  Object.fromEntries(
    homeInCloud().devices.map(({ localDeviceId, accessToken }) => [localDeviceId, accessToken]),
  );

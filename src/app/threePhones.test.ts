import { expect, it, onTestFailed, vi } from 'vitest';
import { createRandom } from '#/communication/managers/testing/createRandom';
import { addSharedRecords } from './testing/addSharedRecords';
import { delayRequests } from './testing/cloudTroubles';
import { getSlotCommands, slotsAccordingToCloud, slotsOnDevices } from './testing/deviceSlots';
import { OfflineChanges } from './testing/OfflineChanges';
import { cloud, home, startPhone, untilSettled } from './testing/phonesOfOneCloud';
import { RandomUsers } from './testing/RandomUsers';
import { homeInCloud, homeOf } from './testing/wholeHome';

/** To run this with another seed: SEED=7 npx vitest --project unit src/app/threePhones.test.ts */
const seed = Number(process.env.SEED ?? 35);

// Some lamps store hours in UTC, which are compared with the hours of the routines.
vi.stubEnv('TZ', 'UTC');

it(`three phones that could not reach the cloud lose no changes once they can (seed ${seed})`, async () => {
  const random = createRandom(7919 * seed);
  const changes = new OfflineChanges((list) => list[Math.floor(random() * list.length)]!);
  addSharedRecords();
  const times = { settling: 6000, uploadRest: 800 };
  const users = [
    { name: 'Alice', phone: await startPhone(times) },
    { name: 'Bob', phone: await startPhone(times) },
    { name: 'Carol', phone: await startPhone(times) },
  ];
  for (const { name, phone } of users) {
    phone.goOffline();
    await expect.poll(() => phone.socket.connected).toBe(false);
    changes.changeEverything(phone, name);
  }

  delayRequests(() => 2000 * random());
  for (const { phone } of users) phone.goOnline();
  await Promise.all(users.map(({ name, phone }) => changes.saveWithCloud(phone, name)));
  await untilSettled(users.map(({ phone }) => phone));

  for (const { phone } of users) expect(homeOf(phone)).toEqual(homeInCloud());
  expect(changes.findFaults(homeInCloud())).toEqual([]);
}, 240_000);

it(`three phones that sleep now and then undo no later changes (seed ${seed})`, async () => {
  cloud.data.change(addSharedRecords);
  await cloud.data.saved();
  const users = new RandomUsers(seed);
  onTestFailed(() => console.log([...users.log, ...getSlotCommands()].sort().join('\n')));

  await users.start();
  await users.act(35_000);
  await users.settle();

  await vi.waitFor(() => {
    for (const phone of users.phones) expect(homeOf(phone)).toEqual(homeInCloud());
    expect(slotsOnDevices()).toEqual(slotsAccordingToCloud());
    expect(keysInCloud()).toEqual(keysOnDevices());
  });
  expect(users.findFaults()).toEqual([]);
}, 240_000);

/** The access token of each device. */
const keysOnDevices = () =>
  Object.fromEntries(home.devices.map(({ deviceId, record }) => [deviceId, record.accessToken]));
const keysInCloud = () =>
  Object.fromEntries(
    homeInCloud().devices.map(({ localDeviceId, accessToken }) => [localDeviceId, accessToken]),
  );

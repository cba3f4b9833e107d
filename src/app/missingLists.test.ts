import { setTimeout as sleep } from 'node:timers/promises';
import { beforeEach, describe, expect, it } from 'vitest';
import { returnInsteadOfHome } from './testing/cloudTroubles';
import { createAutomation } from './testing/newRecords';
import {
  cloud,
  type Phone,
  pause,
  registerGuest,
  roomsInCloud,
  secretKeysOf,
  settingsInCloud,
  startLoggedOutPhone,
  startPhone,
} from './testing/phonesOfOneCloud';

/*
 * The cloud leaves out lists, because they are empty, or because it has trouble reading them. A phone that has just
 * logged in can't tell which. A phone that had already read a list treats its records as removed.
 */

describe.each([
  ['an empty document', { status: 200, body: {} }],
  ['null', { status: 200, body: null }],
  ['nothing', { status: 204 }],
])('if the cloud returns %s to a new user, who has no home yet', (_, response) => {
  it('a room that the user adds offline is uploaded when the app is opened online', async () => {
    const newUser = await registerGuest();
    cloud.faults.add({ what: 'GET /settings', ...response });
    const phone = await startLoggedOutPhone();
    await phone.logIn(newUser);

    await phone.goOffline();
    phone.addRoom('Studio');
    await phone.closeApp();
    expect(roomsInCloud(newUser.email)).toEqual([]);

    const onlineAgain = await phone.reopenApp();

    await expect.poll(() => roomsInCloud(newUser.email)).toEqual(['Studio']);
    expect(onlineAgain.rooms()).toEqual(['Studio']);
  });
});

describe('a phone that has just logged in does not overwrite', () => {
  it('a home that the cloud briefly lacks', async () => {
    const phone = await startPhone();
    phone.addRoom('Cellar');
    await expect.poll(roomsInCloud).toContain('Cellar');
    const { devices, configuration } = structuredClone(settingsInCloud());

    const onlyTimesOfChanges = { devices: [], configuration };
    returnInsteadOfHome(onlyTimesOfChanges);
    const newPhone = await startPhone();
    newPhone.addRoom('Attic');
    await pause(); // long enough for an upload of the empty lists
    expect(settingsInCloud().devices).toEqual(devices);

    cloud.faults.clear();
    await expect.poll(roomsInCloud).toContain('Attic');
    expect(settingsInCloud().devices).toEqual(devices);
    expect(newPhone.devices()).toHaveLength(devices.length);
  });

  it('the lists that the cloud has left out', async () => {
    const secretKeysOfDevices = secretKeysOf(settingsInCloud()); // without them, nobody could control the devices
    returnInsteadOfHome({ rooms: [] });
    const phone = await startPhone();

    phone.addRoom('Attic');

    await expect.poll(roomsInCloud).toEqual(['Attic']);
    await pause(); // long enough for an upload of the other lists
    expect(secretKeysOf(settingsInCloud())).toEqual(secretKeysOfDevices);
  });
});

describe('if the cloud returns only devices and rooms to a phone that has already read all lists', () => {
  let phone: Phone;
  const groups = () => phone.store.getState().deviceGroups.list;
  beforeEach(async () => {
    phone = await startPhone({ settling: 300 }); // how long the cloud's responses may be outdated after a save
    await phone.untilRead();
    await phone.addAutomation('Evening');
    // The cloud's next responses won't contain this change. The phone must not ask again and again for it.
    phone.store.dispatch(phone.musicSyncActions.setIsEnabled(false));
    expect(groups()).not.toEqual([]);

    const { devices, rooms } = settingsInCloud();
    returnInsteadOfHome({ devices, rooms });
    phone.readHome();
  });

  it('the phone treats the groups, which it had read before, as removed', async () => {
    await expect.poll(groups).toEqual([]);
  });

  it('the phone keeps the automations, because the cloud gets them from a separate service', async () => {
    await expect.poll(groups).toEqual([]);

    expect(phone.store.getState().automations).toEqual({ Evening: createAutomation('Evening') });
  });

  it('the phone does not request the other lists again and again', async () => {
    await expect.poll(groups).toEqual([]);
    await expect.poll(phone.isQuiet).toBe(true);

    cloud.journal.clear();
    await sleep(600); // the next request would come after some 400 ms

    expect(cloud.journal.list('GET /settings')).toEqual([]);
  });
});

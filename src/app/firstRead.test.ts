import { describe, expect, it } from 'vitest';
import { returnInsteadOfHome } from './testing/cloudTroubles';
import {
  cloud,
  pause,
  registerGuest,
  roomsInCloud,
  secretKeysOf,
  settingsInCloud,
  startLoggedOutPhone,
  startPhone,
} from './testing/phonesOfOneCloud';

it.each([
  ['an empty document', { status: 200, body: {} }],
  ['null', { status: 200, body: null }],
  ['nothing', { status: 204 }],
])(
  'a new user’s first room, added offline, is uploaded even if the cloud returns %s instead of a home',
  async (_, response) => {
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
  },
);

// Sometimes, the cloud returns a home without some of its lists. If a phone took these lists for empty and uploaded the
// whole home, they would be lost.
describe('a phone that has just logged in', () => {
  it('does not overwrite a home that the cloud returns without its records', async () => {
    const phone = await startPhone();
    phone.addRoom('Cellar');
    await expect.poll(roomsInCloud).toContain('Cellar');
    const { devices, configuration } = structuredClone(settingsInCloud());

    // The configuration has the times of earlier changes. They show the phone that this isn't a new user's empty home.
    returnInsteadOfHome({ devices: [], configuration });
    const newPhone = await startPhone();
    newPhone.addRoom('Attic');
    await pause(); // long enough for an upload of the empty lists
    expect(settingsInCloud().devices).toEqual(devices);

    cloud.faults.clear();
    await expect.poll(roomsInCloud).toContain('Attic');
    expect(settingsInCloud().devices).toEqual(devices);
    expect(newPhone.devices()).toHaveLength(devices.length);
  });

  it('does not overwrite the devices if the cloud returns only rooms', async () => {
    const secretKeysOfDevices = secretKeysOf(settingsInCloud()); // without them, nobody could control the devices
    returnInsteadOfHome({ rooms: [] });
    const phone = await startPhone();

    phone.addRoom('Attic');

    await expect.poll(roomsInCloud).toEqual(['Attic']); // the phone believes the empty list of rooms
    await pause(); // long enough for an upload of the devices
    expect(secretKeysOf(settingsInCloud())).toEqual(secretKeysOfDevices);
  });
});

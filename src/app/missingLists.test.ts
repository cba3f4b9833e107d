import { beforeEach, describe, expect, it } from 'vitest';
import { createAutomation } from './testing/newRecords';
import {
  cloud,
  keysOf,
  type Phone,
  pause,
  registerGuest,
  roomsInCloud,
  settingsInCloud,
  startLoggedOutPhone,
  startPhone,
} from './testing/phonesOfOneCloud';

/* The cloud leaves out lists, because they are empty, or because it has trouble reading them. */

it.each([
  ['an empty document', { status: 200, body: {} }],
  ['null', { status: 200, body: null }],
  ['nothing', { status: 204 }],
])(
  'uploads the first room of a new account if the cloud returns %s, even after a restart',
  async (_, response) => {
    const guest = await registerGuest();
    cloud.faults.add({ what: 'GET /settings', ...response });
    const phone = await startLoggedOutPhone();
    await phone.logIn(guest);
    phone.goOffline();
    phone.addRoom('Studio');
    await phone.shutDown();
    expect(roomsInCloud(guest.email)).toEqual([]);

    const reopenedPhone = await phone.reopen();

    await expect.poll(() => roomsInCloud(guest.email)).toEqual(['Studio']);
    expect(reopenedPhone.rooms()).toEqual(['Studio']);
  },
);

describe('a phone that logs in', () => {
  it('does not overwrite a home that the cloud briefly lacks', async () => {
    const phone = await startPhone();
    phone.addRoom('Cellar');
    await expect.poll(roomsInCloud).toContain('Cellar');
    const { devices, configuration } = structuredClone(settingsInCloud());

    cloud.faults.add({ what: 'GET /settings', status: 200, body: { devices: [], configuration } });
    const newPhone = await startPhone();
    newPhone.addRoom('Attic');
    await pause(); // in case the phone uploads its empty lists
    expect(settingsInCloud().devices).toEqual(devices);

    cloud.faults.clear();
    await expect.poll(roomsInCloud).toContain('Attic');
    expect(settingsInCloud().devices).toEqual(devices);
    expect(newPhone.devices()).toHaveLength(devices.length);
  });

  it('keeps the lists in the cloud that it has not got yet', async () => {
    const keys = keysOf(settingsInCloud());
    cloud.faults.add({ what: 'GET /settings', status: 200, body: { rooms: [] } });
    const phone = await startPhone();

    phone.addRoom('Attic');

    await expect.poll(roomsInCloud).toEqual(['Attic']);
    await pause(); // in case the phone uploads its other lists
    expect(keysOf(settingsInCloud())).toEqual(keys);
  });
});

describe('if the cloud leaves out all lists except devices and rooms', () => {
  let phone: Phone;
  beforeEach(async () => {
    phone = await startPhone({ settling: 300 });
    await phone.untilRead();
    await phone.saveAutomation('Evening', () => createAutomation('Evening'));
    phone.store.dispatch(phone.musicSyncActions.setIsEnabled(false));

    const { devices, rooms } = settingsInCloud();
    cloud.faults.add({ what: 'GET /settings', status: 200, body: { devices, rooms } });
    phone.readHome();
  });

  it('treats the others as empty, but keeps automations', async () => {
    await expect.poll(() => phone.store.getState().deviceGroups.list).toEqual([]);
    expect(phone.store.getState().automations).toEqual({ Evening: createAutomation('Evening') });
  });

  it('does not request them again and again', async () => {
    await expect.poll(() => phone.store.getState().deviceGroups.list).toEqual([]);
    await expect.poll(phone.isQuiet).toBe(true);

    cloud.journal.clear();
    await pause();
    await pause();

    expect(cloud.journal.list('GET /settings')).toEqual([]);
  });
});

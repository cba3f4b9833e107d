import { setTimeout as sleep } from 'node:timers/promises';
import { beforeEach, describe, expect, it } from 'vitest';
import { createAutomation } from './testing/newRecords';
import {
  cloud,
  type Phone,
  pause,
  roomsInCloud,
  settingsInCloud,
  startPhone,
} from './testing/phonesOfOneCloud';

// The cloud may return a home without some of its lists.

const returnInsteadOfHome = (body: object) => cloud.faults.add({ what: 'GET /settings', status: 200, body });

// If the phone took the missing lists for empty and saved them, their records would be lost.
describe('a phone that has just logged in', () => {
  it('does not overwrite a home that the cloud returns with empty lists', async () => {
    const firstPhone = await startPhone();
    firstPhone.addRoom('Cellar');
    await expect.poll(roomsInCloud).toContain('Cellar');
    const { devices, configuration } = structuredClone(settingsInCloud());

    // The configuration has the time of this change, which shows that the home can't be empty.
    returnInsteadOfHome({ devices: [], configuration });
    const newPhone = await startPhone();
    newPhone.addRoom('Attic');
    await pause(); // in case the phone saves the empty lists
    expect(settingsInCloud().devices).toEqual(devices);

    cloud.faults.clear();
    await expect.poll(roomsInCloud).toContain('Attic');
    expect(settingsInCloud().devices).toEqual(devices);
    expect(newPhone.devices()).toHaveLength(devices.length);
  });

  it('does not overwrite the devices if the cloud returns only rooms', async () => {
    const { devices } = structuredClone(settingsInCloud());
    returnInsteadOfHome({ rooms: [] });
    const phone = await startPhone();

    phone.addRoom('Attic');

    await expect.poll(roomsInCloud).toEqual(['Attic']);
    await pause(); // in case the phone also saves its devices
    expect(settingsInCloud().devices).toEqual(devices);
  });
});

describe('if the cloud suddenly returns only devices and rooms', () => {
  /** How long the cloud's responses may lack a change. After that, the phone reads the home once more. */
  const SETTLING = 300;
  let phone: Phone;
  const groups = () => phone.store.getState().deviceGroups.list;
  beforeEach(async () => {
    phone = await startPhone({ settling: SETTLING });
    await phone.untilRead(); // with all lists
    await phone.addAutomation('Evening');
    expect(groups()).not.toEqual([]);
  });

  function readOnlyDevicesAndRooms(): void {
    const { devices, rooms } = settingsInCloud();
    returnInsteadOfHome({ devices, rooms });
    phone.readHome();
  }

  // The cloud leaves out empty lists, so another phone has deleted the last group.
  it('a phone removes its groups', async () => {
    readOnlyDevicesAndRooms();

    await expect.poll(groups).toEqual([]);
  });

  // A separate service stores the automations, so a response may lack them although they still exist.
  it('a phone keeps its automations', async () => {
    readOnlyDevicesAndRooms();
    await expect.poll(groups).toEqual([]); // the phone has handled the response

    expect(phone.store.getState().automations).toEqual({ Evening: createAutomation('Evening') });
  });

  it('a phone does not wait for ever for a response with its last change', async () => {
    phone.store.dispatch(phone.musicSyncActions.setIsEnabled(false)); // is neither in the devices nor in the rooms
    readOnlyDevicesAndRooms();
    await expect.poll(groups).toEqual([]);
    await expect.poll(phone.isQuiet).toBe(true);

    cloud.journal.clear();
    await sleep(2 * SETTLING); // if the phone still waited, it would read the home again in this time

    expect(cloud.journal.list('GET /settings')).toEqual([]);
  });
});

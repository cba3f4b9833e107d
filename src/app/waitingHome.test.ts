import { readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { beforeEach, describe, expect, it } from 'vitest';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import {
  cloud,
  type Phone,
  pause,
  registerGuest,
  roomsInCloud,
  settingsInCloud,
  shortTimeouts,
  startPhone,
  untilSettled,
} from './testing/phonesOfOneCloud';

/* If a user logs out before the cloud has all their changes, the phone sets their home aside until their next login. */

describe('a home with unsaved changes', () => {
  let phone: Phone;
  let keyOfLamp: string | undefined;
  beforeEach(async () => {
    phone = await startPhone();
    keyOfLamp = phone.device('Kitchen lamp').aesKey;
    expect(keyOfLamp).toBeTruthy();
    phone.goOffline();
    phone.addRoom('Attic');
    phone.store.dispatch(phone.musicSyncActions.setIsEnabled(false));
  });

  it('is restored and uploaded when its owner logs in again', async () => {
    phone.logOut();
    expect(phone.rooms()).toEqual([]);
    expect(phone.devices()).toEqual([]);

    phone.goOnline();
    await phone.logIn(cloud.demoAccount);

    await expectRestoredHome(phone);
  });

  it('is restored and uploaded even if the app was restarted in the meantime', async () => {
    phone.logOut();
    await phone.shutDown();
    const reopenedPhone = await phone.reopen();
    expect(reopenedPhone.devices()).toEqual([]);

    await reopenedPhone.logIn(cloud.demoAccount);

    await expectRestoredHome(reopenedPhone);
  });

  it('is never shown to another user, whose login discards it', async () => {
    const guest = await registerGuest();
    phone.logOut();
    phone.goOnline();
    await phone.logIn(guest);
    phone.addRoom('Studio');
    await expect.poll(() => roomsInCloud(guest.email)).toEqual(['Studio']);
    expect(phone.rooms()).toEqual(['Studio']);
    expect(phone.devices()).toEqual([]);

    phone.logOut();
    await phone.logIn(cloud.demoAccount);
    await pause(); // in case the phone restores the discarded home
    expect(phone.rooms()).not.toContain('Attic');
    expect(phone.rooms()).toEqual(roomsInCloud());
  });

  it('is not uploaded to another environment', async () => {
    const { changeEnvironment } = await import('#/account/admin/changeEnvironment');
    await changeEnvironment('production'); // its cloud is the same here, so it could get the home

    phone.goOnline();
    await phone.logIn(cloud.demoAccount);
    await phone.untilRead();

    expect(phone.rooms()).toEqual(roomsInCloud());
    expect(phone.rooms()).not.toContain('Attic');
  });

  it('is never shown to another user, even if the phone was switched off during the logout', async () => {
    const guest = await registerGuest();
    await phone.shutDown();
    await removeStoredLogin(phone); // a logout does this first
    const reopenedPhone = await phone.reopen();
    expect(reopenedPhone.rooms()).toEqual([]);
    expect(reopenedPhone.devices()).toEqual([]);

    await reopenedPhone.logIn(guest);
    reopenedPhone.addRoom('Studio');

    await expect.poll(() => roomsInCloud(guest.email)).toEqual(['Studio']);
  });

  async function expectRestoredHome(ownersPhone: Phone) {
    await expect.poll(roomsInCloud).toContain('Attic');
    expect(settingsInCloud().configuration.music).toMatchObject({ isMusicSyncEnabled: false });
    expect(ownersPhone.rooms()).toContain('Attic');
    expect(ownersPhone.device('Kitchen lamp')).toMatchObject({ aesKey: keyOfLamp });
  }
});

it('a lamp that was set up while the cloud was down is uploaded after the next login', async () => {
  const phone = await startPhone();
  await phone.untilRead();
  const lamp = createColourLamp('new-lamp', { aesKey: '01', onboardingComplete: true });
  phone.store.dispatch(phone.deviceActions.addDevice({ ...lamp, onBoardingError: 'cloudSync' }));

  phone.logOut();
  await phone.logIn(cloud.demoAccount);

  await expect.poll(() => settingsInCloud().devices).toContainEqual(lamp);
});

describe('leaves nothing of the home on the phone', () => {
  let phone: Phone;
  beforeEach(async () => {
    phone = await startPhone();
    await phone.untilRead();
  });

  it('if the cloud has everything', async () => {
    await expectNothingLeftAfter(() => phone.logOut());
  });

  it('if the account was deleted, although the cloud lacks some changes', async () => {
    await expectNothingLeftAfter(() => {
      phone.goOffline();
      phone.addRoom('Attic');
      phone.logOut({ discardsHome: true });
    });
  });

  async function expectNothingLeftAfter(logOut: () => void) {
    const { localDeviceId, aesKey } = phone.device('Kitchen lamp');
    await expect.poll(() => readStoredFiles(phone)).toContain(aesKey);

    logOut();
    await phone.shutDown();

    const stored = await readStoredFiles(phone);
    expect(stored).toContain('"waitingHome":');
    expect(stored).not.toContain(localDeviceId);
    expect(stored).not.toContain(aesKey);
  }
});

it('sets no home aside because of a clock that was once a month ahead', async () => {
  const phone = await startPhone(shortTimeouts);
  const { id } = settingsInCloud().rooms[0]!;
  cloud.data.change(() => {
    const inAMonth = Date.now() + 30 * 86_400_000;
    settingsInCloud().configuration.times = { rooms: { [id]: { made: inAMonth } } };
  });
  await phone.readCloud();
  phone.addRoom('Attic');
  await untilSettled([phone]);

  phone.logOut();

  expect(phone.store.getState().waitingHome.ownerId).toBe('');
});

it('uploads a change made just before a logout again if an older save of another phone has undone it', async () => {
  const phone = await startPhone();
  const { handleLogout } = await import('#/account/profile/handleLogout');
  phone.addRoom('Attic');
  await handleLogout();
  expect(roomsInCloud()).toContain('Attic');

  // Simulates a late save by another phone, which had read the home before the change.
  cloud.data.change(() => {
    settingsInCloud().rooms.pop();
    settingsInCloud().configuration.times = {};
  });
  expect(roomsInCloud()).not.toContain('Attic');
  await phone.logIn(cloud.demoAccount);

  await expect.poll(roomsInCloud).toContain('Attic');
});

async function removeStoredLogin({ phone: { folder } }: Phone): Promise<void> {
  const names = await readdir(folder, { recursive: true });
  const logins = names.filter((name) => name.includes('tovra-account-token'));
  expect(logins).toHaveLength(1);
  await rm(join(folder, logins[0]!));
}

/** Returns the contents of all files that the phone has stored. */
async function readStoredFiles({ phone: { folder } }: Phone): Promise<string> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  const files = entries.filter((entry) => entry.isFile());
  const contents = files.map(({ parentPath, name }) => readFile(join(parentPath, name), 'utf8'));
  return (await Promise.all(contents)).join();
}

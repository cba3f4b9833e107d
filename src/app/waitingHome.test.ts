import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { beforeEach, describe, expect, it } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import { musicSyncActions } from '#/devices/effects/musicSyncSlice';
import { createColourLamp } from '#/devices/testing/records';
import {
  accountInCloud,
  cloud,
  type Phone,
  registerGuest,
  roomsInCloud,
  shortTimeouts,
  startHome,
  startPhone,
  untilSynced,
} from './testing/phonesAtHome';
import { readStoredFiles } from './testing/readStoredFiles';
import { DAY } from './testing/virtualHome/virtualTime';

/*
 * If a user logs out before the cloud has all their changes, the phone sets their home aside until their next login. The
 * demo home has three rooms: "Kitchen", "Living room" and "Bedroom".
 */
beforeEach(startHome);

describe('after a logout, a home with unsaved changes', () => {
  let phone: Phone;
  let keyOfLamp: string | undefined;
  beforeEach(async () => {
    phone = await startPhone();
    await phone.addAutomation('Evening');
    keyOfLamp = phone.device('Kitchen lamp').aesKey;
    expect(keyOfLamp).toBeTruthy();
    await phone.goOffline();
    phone.addRoom('Attic');
    phone.dispatch(musicSyncActions.setIsEnabled(false));
  });

  it('is restored and uploaded when its owner logs in again', async () => {
    phone.logOut();
    expect(phone.rooms()).toEqual([]);
    expect(phone.devices()).toEqual([]);

    phone.goOnline();
    await phone.logIn(cloud.demoAccount);

    await expectRestoredHome();
  });

  it('is restored and uploaded even if the app was restarted in the meantime', async () => {
    phone.logOut();
    await phone.closeApp();
    phone.goOnline();
    await phone.reopenApp();
    expect(phone.devices()).toEqual([]);

    await phone.logIn(cloud.demoAccount);

    await expectRestoredHome();
  });

  it('is not shown to the next user', async () => {
    const guest = await registerGuest();
    phone.logOut();
    phone.goOnline();

    await phone.logIn(guest);
    phone.addRoom('Studio');

    await expect.poll(() => roomsInCloud(guest.email)).toEqual(['Studio']);
    expect(accountInCloud(guest.email).settings).toMatchObject({ devices: [], automations: [] });
    expect(phone.rooms()).toEqual(['Studio']);
    expect(phone.devices()).toEqual([]);
    expect(phone.automations()).toEqual([]);
    expect(roomsInCloud()).toEqual(['Kitchen', 'Living room', 'Bedroom']); // the previous user's
  });

  it('is not shown to the next user, even if the phone was switched off during the logout', async () => {
    const guest = await registerGuest();
    await phone.closeApp();
    await removeStoredLogin(phone); // the first step of a logout
    phone.goOnline();
    await phone.reopenApp();
    expect(phone.rooms()).toEqual([]);
    expect(phone.devices()).toEqual([]);

    await phone.logIn(guest);
    phone.addRoom('Studio');

    await expect.poll(() => roomsInCloud(guest.email)).toEqual(['Studio']);
  });

  it('is discarded when another user logs in', async () => {
    const guest = await registerGuest();
    phone.logOut();
    phone.goOnline();
    await phone.logIn(guest);
    phone.logOut();

    await phone.logIn(cloud.demoAccount);
    await phone.untilRead();

    expect(phone.rooms()).toEqual(['Kitchen', 'Living room', 'Bedroom']);
  });

  it('is discarded when the app switches to another cloud', async () => {
    const { changeEnvironment } = await phone.load(() => import('#/account/admin/changeEnvironment'));
    await changeEnvironment('production'); // logs out. Here, its cloud is the same, so it could get the home

    phone.goOnline();
    await phone.logIn(cloud.demoAccount);
    await phone.untilRead();

    expect(phone.rooms()).toEqual(['Kitchen', 'Living room', 'Bedroom']);
  });

  async function expectRestoredHome() {
    await expect.poll(roomsInCloud).toContain('Attic');
    expect(cloud.storedAccount.settings.configuration.music).toMatchObject({ isMusicSyncEnabled: false });
    expect(phone.rooms()).toContain('Attic');
    expect(phone.device('Kitchen lamp')).toMatchObject({ aesKey: keyOfLamp });
  }
});

it('a lamp that only this phone knows is not lost if the user logs out', async () => {
  const phone = await startPhone();
  await phone.untilRead();
  const lamp = createColourLamp('new-lamp', { aesKey: '01', onboardingComplete: true });
  // The setup marks a lamp that it couldn't upload with this error.
  phone.dispatch(deviceActions.addDevice({ ...lamp, onBoardingError: 'cloudSync' }));

  phone.logOut();
  await phone.logIn(cloud.demoAccount);

  await expect.poll(() => cloud.storedAccount.settings.devices).toContainEqual(lamp);
});

it('a change made just before a logout is restored if an older save of another phone undoes it', async () => {
  const phone = await startPhone();
  // Until a phone has saved a change with its time, it trusts the cloud's lists more.
  phone.addRoom('Cellar');
  await expect.poll(phone.hasUnsavedChanges).toBe(false);
  const { handleLogout } = await phone.load(() => import('#/account/profile/handleLogout'));
  const homeWithoutAttic = structuredClone(cloud.storedAccount.settings);
  phone.addRoom('Attic');
  await handleLogout();
  expect(roomsInCloud()).toContain('Attic');

  cloud.storedAccount.settings = homeWithoutAttic; // Another phone, which has read this home before, saves it only now.
  await phone.logIn(cloud.demoAccount);

  await expect.poll(roomsInCloud).toContain('Attic');
});

describe('a logout leaves nothing of the home on the phone', () => {
  let phone: Phone;
  beforeEach(async () => {
    phone = await startPhone();
    await phone.untilRead();
  });

  it('if the cloud has all changes', async () => {
    await expectNothingLeftAfter(() => phone.logOut());
  });

  it('if the account was deleted, although the cloud lacks a change', async () => {
    await phone.goOffline();
    phone.addRoom('Attic');

    await expectNothingLeftAfter(() => phone.logOut({ discardsHome: true }));
  });

  const readTexts = async () => Object.values(await readStoredFiles(phone.folder)).join();

  async function expectNothingLeftAfter(logOut: () => void) {
    const { localDeviceId, aesKey } = phone.device('Kitchen lamp');
    const { accountToken } = phone.getState().account;
    await expect.poll(readTexts).toContain(aesKey);
    expect(await readTexts()).toContain(accountToken);

    logOut();
    await phone.closeApp();

    const stored = await readTexts();
    expect(stored).toContain('"waitingHome":');
    expect(stored).not.toContain(localDeviceId);
    expect(stored).not.toContain(aesKey);
    expect(stored).not.toContain(accountToken);
  }
});

it('a saved home is not set aside, even if another phone’s clock was once a month ahead', async () => {
  const phone = await startPhone(shortTimeouts);
  // That phone has created a room. So in the cloud, the time of this change is in the future.
  const { id } = cloud.storedAccount.settings.rooms[0]!;
  const inAMonth = Date.now() + 30 * DAY;
  cloud.storedAccount.settings.configuration.times = { rooms: { [id]: { made: inAMonth } } };
  await phone.readHome();
  phone.addRoom('Attic'); // gets an even later time
  await untilSynced(phone);

  phone.logOut();

  expect(phone.getState().waitingHome.ownerId).toBe(''); // no home is set aside
});

async function removeStoredLogin({ folder }: Phone): Promise<void> {
  const paths = Object.keys(await readStoredFiles(folder));
  const logins = paths.filter((path) => path.includes('tovra-account-token'));
  expect(logins).toHaveLength(1);
  await rm(join(folder, logins[0]!));
}

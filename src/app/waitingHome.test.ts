import { readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { createCaller } from '../../simulated-home/testing/createCaller';
import {
  cloud,
  eventually,
  pause,
  shortTimeouts,
  startAndLogIn,
  untilCurrent,
  untilSettled,
} from './testing/phonesOfOneCloud';

const guest = { email: 'guest@tovra.example', password: 'long enough' };
const saved = (email: string) =>
  cloud.data.value.accounts.find((account) => account.email === email)!.settings;
const roomsOf = (email: string) => saved(email).rooms.map(({ name }) => name);

/** Starts a phone whose user has made changes that could not reach the cloud. */
async function startWithUnsavedChanges() {
  const phone = await startAndLogIn();
  const device = phone.devices()[0]!;
  phone.proxy.block();
  phone.addRoom('Attic');
  phone.store.dispatch(phone.musicSyncActions.setIsEnabled(false));
  const { aesKey } = device;
  expect(aesKey).toBeTruthy();
  return { phone, device };
}

it.each([
  ['at once', false],
  ['after a restart', true],
])('a user who logs out and in again %s loses nothing', async (_, isClosed) => {
  const { phone, device } = await startWithUnsavedChanges();
  phone.logOut();
  expect([phone.rooms(), phone.devices()]).toEqual([[], []]);
  if (isClosed) await phone.shutDown();
  const next = isClosed ? await phone.reopen() : phone;
  expect(next.devices()).toEqual([]);
  next.proxy.open();
  await next.logIn(cloud.demoAccount);
  await eventually(() => expect(roomsOf(cloud.demoAccount.email)).toContain('Attic'));
  expect(next.rooms()).toContain('Attic');
  expect(next.devices()).toContainEqual(expect.objectContaining({ aesKey: device.aesKey }));
  expect(saved(cloud.demoAccount.email).configuration.music).toMatchObject({ isMusicSyncEnabled: false });
});

it('another user never gets a home that is set aside', async () => {
  await createCaller(cloud).register(guest.email);
  const { phone } = await startWithUnsavedChanges();
  phone.logOut();
  phone.proxy.open();
  await phone.logIn(guest);
  phone.addRoom('Studio');
  await eventually(() => expect(roomsOf(guest.email)).toEqual(['Studio']));
  expect([phone.rooms(), phone.devices()]).toEqual([['Studio'], []]);

  phone.logOut();
  await phone.logIn(cloud.demoAccount);
  await pause();
  expect(phone.rooms()).not.toContain('Attic');
  expect(phone.rooms()).toEqual(roomsOf(cloud.demoAccount.email));
});

it('a home that is set aside is not uploaded to another environment', async () => {
  const { phone } = await startWithUnsavedChanges();
  const { changeEnvironment } = await import('#/account/admin/changeEnvironment');
  await changeEnvironment('production'); // its cloud is the same here, so it could get the home
  phone.proxy.open();
  await phone.logIn(cloud.demoAccount);
  await untilCurrent(phone);
  expect(phone.rooms()).toEqual(roomsOf(cloud.demoAccount.email));
  expect(phone.rooms()).not.toContain('Attic');
});

it('a phone that was switched off during a logout keeps the home for its owner only', async () => {
  await createCaller(cloud).register(guest.email);
  const { phone } = await startWithUnsavedChanges();
  await phone.shutDown();
  const { folder } = phone.phone;
  const files = await readdir(folder, { recursive: true });
  const token = files.filter((name) => name.includes('tovra-account-token'));
  expect(token).toHaveLength(1);
  await rm(join(folder, token[0]!));

  const next = await phone.reopen();
  expect([next.rooms(), next.devices()]).toEqual([[], []]);
  await next.logIn(guest);
  next.addRoom('Studio');
  await eventually(() => expect(roomsOf(guest.email)).toEqual(['Studio']));
});

it('a lamp that was set up while the cloud was down is set aside for its owner, too', async () => {
  const phone = await startAndLogIn();
  await untilCurrent(phone);
  const lamp = { localDeviceId: 'new', productId: 'lamp', aesKey: '01', onboardingComplete: true };
  phone.store.dispatch(phone.deviceActions.addDevice({ ...lamp, onBoardingError: 'cloudSync' }));
  phone.logOut();
  await phone.logIn(cloud.demoAccount);
  await eventually(() => expect(saved(cloud.demoAccount.email).devices).toContainEqual(lamp));
});

it.each([
  ['has everything', false],
  ['has removed the account', true],
])('sets no home aside if the cloud %s', async (_, isAccountGone) => {
  const phone = await startAndLogIn();
  await untilCurrent(phone);
  const { localDeviceId, aesKey } = phone.devices()[0]!;
  const read = async () => {
    const names = await readdir(phone.phone.folder, { recursive: true, withFileTypes: true });
    const files = names.filter((entry) => entry.isFile());
    return (
      await Promise.all(files.map((file) => readFile(join(file.parentPath, file.name), 'utf8')))
    ).join();
  };
  await eventually(async () => expect(await read()).toContain(aesKey));
  if (isAccountGone) {
    phone.proxy.block();
    phone.addRoom('Attic');
  }
  phone.logOut({ isAccountGone });
  await phone.shutDown();
  const left = await read();
  expect(left).toContain('"waitingHome":');
  for (const secret of [localDeviceId, aesKey]) expect(left).not.toContain(secret);
});

it('sets no home aside because of a clock that was once a month ahead', async () => {
  const phone = await startAndLogIn(undefined, shortTimeouts);
  const { id } = saved(cloud.demoAccount.email).rooms[0]!;
  cloud.data.change(() => {
    const made = Date.now() + 30 * 86_400_000;
    saved(cloud.demoAccount.email).configuration.times = { rooms: { [id]: { made } } };
  });
  await phone.readCloud();
  phone.addRoom('Attic');
  await untilSettled([phone]);
  phone.logOut();
  expect(phone.store.getState().waitingHome.ownerId).toBe('');
});

it('a change made just before a logout is still saved, and survives an older save of another phone', async () => {
  const phone = await startAndLogIn();
  const { handleLogout } = await import('#/account/profile/handleLogout');
  phone.addRoom('Attic');
  await handleLogout();
  const rooms = () => roomsOf(cloud.demoAccount.email);
  expect(rooms()).toContain('Attic');
  // Simulates a late save by another phone, which had read the home before the change.
  cloud.data.change(() => {
    const { rooms, configuration } = saved(cloud.demoAccount.email);
    rooms.pop();
    configuration.times = {};
  });
  expect(rooms()).not.toContain('Attic');
  await phone.logIn(cloud.demoAccount);
  await eventually(() => expect(rooms()).toContain('Attic'));
});

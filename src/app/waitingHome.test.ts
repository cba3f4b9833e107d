import { readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { createCaller } from '../../simulated-home/testing/createCaller';
import {
  cloud,
  eventually,
  hurried,
  pause,
  startAndLogIn,
  untilCurrent,
  untilSettled,
} from './testing/phonesOfOneCloud';

const guest = { email: 'guest@tovra.example', password: 'long enough' };
const saved = (email: string) =>
  cloud.data.value.accounts.find((account) => account.email === email)!.settings;
const roomsOf = (email: string) => saved(email).rooms.map(({ name }) => name);

/** Its user has done something that the cloud could not take. */
async function startWithUnsavedChanges() {
  const phone = await startAndLogIn();
  const device = phone.devices()[0]!;
  phone.road.block();
  phone.addRoom('Attic');
  phone.store.dispatch(phone.musicSyncActions.setIsEnabled(false));
  const { aesKey } = device;
  expect(aesKey).toBeTruthy();
  return { phone, device };
}

it.each([
  ['at once', false],
  ['after a restart', true],
])('who leaves and logs in again %s loses nothing', async (_, isClosed) => {
  const { phone, device } = await startWithUnsavedChanges();
  phone.logOut();
  expect([phone.rooms(), phone.devices()]).toEqual([[], []]);
  if (isClosed) await phone.putAway();
  const next = isClosed ? await phone.openAgain() : phone;
  expect(next.devices()).toEqual([]);
  next.road.open();
  await next.logIn(cloud.demoAccount);
  await eventually(() => expect(roomsOf(cloud.demoAccount.email)).toContain('Attic'));
  expect(next.rooms()).toContain('Attic');
  expect(next.devices()).toContainEqual(expect.objectContaining({ aesKey: device.aesKey }));
  expect(saved(cloud.demoAccount.email).configuration.music).toMatchObject({ isMusicSyncEnabled: false });
});

it('a home is nobody else’s', async () => {
  await createCaller(cloud).register(guest.email);
  const { phone } = await startWithUnsavedChanges();
  phone.logOut();
  phone.road.open();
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

it('no home goes along to another environment', async () => {
  const { phone } = await startWithUnsavedChanges();
  const { changeEnvironment } = await import('#/account/admin/changeEnvironment');
  await changeEnvironment('production'); // whose cloud is the same here, so that it would get the home
  phone.road.open();
  await phone.logIn(cloud.demoAccount);
  await untilCurrent(phone);
  expect(phone.rooms()).toEqual(roomsOf(cloud.demoAccount.email));
  expect(phone.rooms()).not.toContain('Attic');
});

it('a phone that went off in the moment of a logout keeps the home for its owner alone', async () => {
  await createCaller(cloud).register(guest.email);
  const { phone } = await startWithUnsavedChanges();
  await phone.putAway();
  const { folder } = phone.phone;
  const files = await readdir(folder, { recursive: true });
  const token = files.filter((name) => name.includes('tovra-account-token'));
  expect(token).toHaveLength(1);
  await rm(join(folder, token[0]!));

  const next = await phone.openAgain();
  expect([next.rooms(), next.devices()]).toEqual([[], []]);
  await next.logIn(guest);
  next.addRoom('Studio');
  await eventually(() => expect(roomsOf(guest.email)).toEqual(['Studio']));
});

it('a lamp that was set up while the cloud was away waits for its owner, too', async () => {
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
])('no home waits on the phone if the cloud %s', async (_, isAccountGone) => {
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
    phone.road.block();
    phone.addRoom('Attic');
  }
  phone.logOut({ isAccountGone });
  await phone.putAway();
  const left = await read();
  expect(left).toContain('"waitingHome":');
  for (const secret of [localDeviceId, aesKey]) expect(left).not.toContain(secret);
});

it('no home waits on the phone for the sake of a clock that was once a month ahead', async () => {
  const phone = await startAndLogIn(undefined, hurried);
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

it('what was changed a moment before the user leaves is saved all the same, and outlasts an older save', async () => {
  const phone = await startAndLogIn();
  const { handleLogout } = await import('#/account/profile/handleLogout');
  phone.addRoom('Attic');
  await handleLogout();
  const rooms = () => roomsOf(cloud.demoAccount.email);
  expect(rooms()).toContain('Attic');
  // Another phone has read before that, and its save arrives only now.
  cloud.data.change(() => {
    const { rooms, configuration } = saved(cloud.demoAccount.email);
    rooms.pop();
    configuration.times = {};
  });
  expect(rooms()).not.toContain('Attic');
  await phone.logIn(cloud.demoAccount);
  await eventually(() => expect(rooms()).toContain('Attic'));
});

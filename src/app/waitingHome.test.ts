import { readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { createCaller } from '../../simulated-home/testing/createCaller';
import { cloud, eventually, pause, startAndLogIn } from './testing/phonesOfOneCloud';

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
])('who is thrown out and logs in again %s loses nothing', async (_, isClosed) => {
  const { phone, device } = await startWithUnsavedChanges();
  phone.logOut({ isThrownOut: true });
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

it.each([
  ['was thrown out', true],
  ['has left', false],
])('a home is nobody else’s: its owner %s', async (_, isThrownOut) => {
  await createCaller(cloud).register(guest.email);
  const { phone } = await startWithUnsavedChanges();
  phone.logOut({ isThrownOut });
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

/*
 * Registers a guest, makes the cloud answer the read of the settings with something other than a
 * home, and checks that a room added offline still reaches the cloud after a restart.
 */
import { expect, it } from 'vitest';
import { cloud, registerGuest, roomsInCloud, startLoggedOutPhone } from './testing/phonesOfOneCloud';

// A new user has no home yet. Clouds respond to that in different ways.
it.each([
  ['an empty document', { status: 200, body: {} }],
  ['null', { status: 200, body: null }],
  ['nothing', { status: 204 }],
])('a new user’s first room is saved if the cloud returns %s instead of a home', async (_, response) => {
  const newUser = await registerGuest();
  cloud.faults.add({ what: 'GET /settings', ...response });
  const phone = await startLoggedOutPhone();
  await phone.logIn(newUser);

  await phone.goOffline();
  phone.addRoom('Studio');
  await phone.closeApp();
  // So far the room exists only on the phone, so the upload below has to come from what outlived
  // the restart.
  expect(roomsInCloud(newUser.email)).toEqual([]);
  const phoneOnline = await phone.reopenApp();

  await expect.poll(() => roomsInCloud(newUser.email)).toEqual(['Studio']);
  expect(phoneOnline.rooms()).toEqual(['Studio']);
});

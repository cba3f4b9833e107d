import { beforeEach, describe, expect, it } from 'vitest';
import { sleep } from '#/core/time';
import {
  cloud,
  type Phone,
  registerGuest,
  roomsInCloud,
  startHome,
  startLoggedOutPhone,
  startPhone,
  startTwoPhones,
} from './testing/phonesAtHome';

/* The demo account has a home with three rooms: "Kitchen", "Living room" and "Bedroom". */
beforeEach(startHome);

describe('a phone that gets no home after its login', () => {
  let phone: Phone;
  const homeStatus = () => phone.getState().home.status;
  beforeEach(async () => {
    phone = await startLoggedOutPhone();
    expect(homeStatus()).toBe('loading');
    // The first request for the home succeeds, because the login screen wouldn't accept the login without it. The phone
    // doesn't use the home of this response.
    cloud.faults.add({ what: 'GET /settings', times: 1, delay: 0 });
    cloud.faults.add({ what: 'GET /settings', status: 503 });
    await phone.logIn(cloud.demoAccount);
    expect(phone.devices()).toEqual([]);
  });

  it('shows the home as soon as the cloud returns it', async () => {
    expect(homeStatus()).toBe('unreachable');

    cloud.faults.clear();

    await expect.poll(homeStatus).toBe('known');
    expect(phone.devices()).toHaveLength(cloud.household.devices.length);
  });

  it('does not replace the home when a room is added', async () => {
    expect(roomsInCloud()).toEqual(['Kitchen', 'Living room', 'Bedroom']);

    cloud.faults.clear();
    phone.addRoom('Attic'); // before the phone has read the home

    await expect.poll(() => cloud.journal.list('POST /settings')).toHaveLength(1);
    await expect.poll(roomsInCloud).toEqual(['Kitchen', 'Living room', 'Bedroom', 'Attic']);
    expect(phone.rooms()).toEqual(['Kitchen', 'Living room', 'Bedroom', 'Attic']);
    expect(cloud.storedAccount.settings.devices).toHaveLength(cloud.household.devices.length);
    expect(phone.devices()).toHaveLength(cloud.household.devices.length);
  });
});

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
  expect(roomsInCloud(newUser.email)).toEqual([]);
  phone.goOnline();
  await phone.reopenApp();

  await expect.poll(() => roomsInCloud(newUser.email)).toEqual(['Studio']);
  expect(phone.rooms()).toEqual(['Studio']);
});

it('a phone sends no more requests once the cloud has ended its login', async () => {
  const phone = await startPhone({ refusedInBackground: 50 }); // accepts the end of its login after 50 ms, not 12 seconds
  const { isRefusedLogin } = await phone.load(() => import('#/communication/cloud/api/refusedLogin'));
  await phone.untilRead();
  const { accountToken } = phone.getState().account;

  cloud.data.value.tokens = {}; // ends all logins
  phone.addRoom('Attic'); // The cloud refuses this request.
  await expect.poll(() => isRefusedLogin(accountToken)).toBe(true);
  await sleep(300); // until its last requests have arrived

  cloud.journal.clear();
  await sleep(2000); // A phone repeats failed requests after a second.
  expect(cloud.journal.list().map(({ what }) => what)).toEqual([]);
});

it('a phone receives no more changes of the home after a logout', async () => {
  const [phone, otherPhone] = await startTwoPhones();
  const countNotifiedPhones = () => cloud.io.sockets.adapter.rooms.get(cloud.storedAccount.smoId)?.size;
  expect(countNotifiedPhones()).toBe(2);

  phone.logOut();
  await expect.poll(countNotifiedPhones).toBe(1);
  otherPhone.addRoom('Attic');
  await expect.poll(roomsInCloud).toContain('Attic');
  await sleep(300); // in case the phone is notified

  expect(phone.rooms()).toEqual([]);
  expect(phone.devices()).toEqual([]);
});

import { setTimeout as sleep } from 'node:timers/promises';
import { beforeEach, describe, expect, it } from 'vitest';
import {
  cloud,
  countNotifiedPhones,
  type Phone,
  pause,
  registerGuest,
  roomsInCloud,
  settingsInCloud,
  startLoggedOutPhone,
  startPhone,
  startTwoPhones,
} from './testing/phonesOfOneCloud';

describe('if the cloud cannot return the home right after a login', () => {
  let phone: Phone;
  const homeStatus = () => phone.store.getState().home.status;
  beforeEach(async () => {
    phone = await startLoggedOutPhone();
    expect(homeStatus()).toBe('loading');

    // A login reads the home twice. The first read is part of the login, and succeeds. Only the second one fails,
    // because the trouble begins when the cloud has already answered the first.
    const firstResponse = phone.holdNextRead();
    const login = phone.logIn(cloud.demoAccount);
    await firstResponse.isHandled; // The cloud has sent it, but the phone doesn't get it yet.
    cloud.faults.add({ what: 'GET /settings', status: 503 });
    firstResponse.release();
    await login;
    expect(phone.devices()).toEqual([]);
  });

  it('the phone reports that, and reads the home later', async () => {
    expect(homeStatus()).toBe('unreachable');

    cloud.faults.clear();

    await expect.poll(homeStatus).toBe('known');
    expect(phone.devices()).toHaveLength(cloud.household.devices.length);
  });

  it('a change by the user overwrites nothing in the cloud', async () => {
    cloud.faults.clear();
    phone.addRoom('Attic'); // before the phone has read the home again

    await expect.poll(() => cloud.journal.list('POST /settings')).toHaveLength(1);
    await expect.poll(roomsInCloud).toEqual(['Kitchen', 'Living room', 'Bedroom', 'Attic']);
    expect(phone.rooms()).toEqual(['Kitchen', 'Living room', 'Bedroom', 'Attic']);
    expect(settingsInCloud().devices).toHaveLength(cloud.household.devices.length);
    expect(phone.devices()).toHaveLength(cloud.household.devices.length);
  });
});

it('a phone sends no more requests once the cloud has rejected its login', async () => {
  const phone = await startPhone({ refusedInBackground: 50 }); // checks a rejected login again after 50 ms, not 12 s
  await phone.untilRead();
  cloud.data.value.tokens = {}; // ends all logins
  phone.addRoom('Attic');
  const { accountToken } = phone.store.getState().account;
  await expect.poll(() => phone.isRefusedLogin(accountToken)).toBe(true);
  await pause(); // for requests in flight

  cloud.journal.clear();
  await sleep(2000); // failed requests would be retried after a second

  expect(cloud.journal.list()).toEqual([]);
});

it('a response for the previous user does not complete the next user’s login', async () => {
  const phone = await startPhone();
  const responseForPreviousUser = phone.holdNextRead();
  phone.readHome();
  await responseForPreviousUser.isHandled;

  phone.logOut();
  beginLoginOfNextUser(phone);
  responseForPreviousUser.release();
  await pause(); // in case the phone accepts the response

  expect(phone.store.getState().account.isLoading).toBe(true); // the login is still incomplete
});

it('a phone receives no more changes of the home after a logout', async () => {
  const [phone, otherPhone] = await startTwoPhones();
  expect(countNotifiedPhones()).toBe(2);

  phone.logOut();
  await expect.poll(countNotifiedPhones).toBe(1);
  otherPhone.addRoom('Attic');
  await expect.poll(roomsInCloud).toContain('Attic');
  await pause(); // in case the phone is notified

  expectEmptyHome(phone);
});

it('a user who logs in gets no data of the previous user', async () => {
  const phone = await startPhone();
  await phone.addAutomation('Evening');
  const guest = await registerGuest();

  phone.logOut();
  expectEmptyHome(phone);
  await phone.logIn(guest);
  phone.addRoom('Studio');

  await expect.poll(() => roomsInCloud(guest.email)).toEqual(['Studio']);
  expect(settingsInCloud(guest.email)).toMatchObject({ devices: [], automations: [] });
  expect(roomsInCloud()).not.toContain('Studio');
});

/** Does what a login does before the home is read. Until then, the account is marked as loading. */
function beginLoginOfNextUser({ store, accountActions }: Phone): void {
  store.dispatch(accountActions.setLoading(true));
  store.dispatch(accountActions.setAccountToken('token-of-next-user'));
}

function expectEmptyHome({ store }: Phone): void {
  const { rooms, devices, automations } = store.getState();
  expect({ rooms, devices, automations }).toEqual({ rooms: { list: [] }, devices: {}, automations: {} });
}

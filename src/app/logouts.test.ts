import { expect, it } from 'vitest';
import {
  countNotifiedPhones,
  type Phone,
  pause,
  registerGuest,
  roomsInCloud,
  settingsInCloud,
  startPhone,
  startTwoPhones,
} from './testing/phonesOfOneCloud';

it('a late response for the previous user does not complete the next user’s login', async () => {
  const phone = await startPhone();
  const responseForPreviousUser = phone.holdNextRead();
  phone.readHome();
  await responseForPreviousUser.isHandled; // the cloud has responded, but the phone hasn't received it yet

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

import { expect, it } from 'vitest';
import {
  cloud,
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
  const lateResponse = await requestHomeWithLateResponse(phone);

  phone.logOut();
  logInNextUserWithoutReadingHome(phone);
  await lateResponse.arrive();

  expect(isLoggingIn(phone)).toBe(true);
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
  const previousUser = cloud.demoAccount;
  const guest = await registerGuest();

  phone.logOut();
  expectEmptyHome(phone);
  await phone.logIn(guest);
  phone.addRoom('Studio');

  await expect.poll(() => roomsInCloud(guest.email)).toEqual(['Studio']);
  expect(settingsInCloud(guest.email)).toMatchObject({ devices: [], automations: [] });
  expect(roomsInCloud(previousUser.email)).not.toContain('Studio');
});

/** Requests the home. The cloud's response only reaches the phone when the test calls `arrive`. */
async function requestHomeWithLateResponse(phone: Phone): Promise<{ arrive: () => Promise<unknown> }> {
  const { isHandled: hasCloudResponded, release: letPhoneReceive } = phone.holdNextRead();
  phone.readHome();
  await hasCloudResponded;
  return {
    arrive() {
      letPhoneReceive();
      return pause(); // so that the phone has time to handle the response
    },
  };
}

/** The account is marked as loading until a login has read the home. */
const isLoggingIn = ({ store }: Phone) => store.getState().account.isLoading;

function logInNextUserWithoutReadingHome({ store, accountActions }: Phone): void {
  store.dispatch(accountActions.setLoading(true));
  store.dispatch(accountActions.setAccountToken('token-of-next-user'));
}

function expectEmptyHome({ store }: Phone): void {
  const { rooms, devices, automations } = store.getState();
  expect({ rooms, devices, automations }).toEqual({ rooms: { list: [] }, devices: {}, automations: {} });
}

import { expect, it } from 'vitest';
import { requestHome, showsLoginScreen, startNextLogin } from './testing/lateResponses';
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

it('the login screen stays open if the previous user’s home arrives during the next login', async () => {
  const phone = await startPhone();
  const previousHome = await requestHome(phone); // The response is still on its way.
  phone.logOut();

  startNextLogin(phone);
  await previousHome.arrive();

  expect(showsLoginScreen(phone)).toBe(true);
});

function expectEmptyHome({ store }: Phone): void {
  const { rooms, devices, automations } = store.getState();
  expect({ rooms, devices, automations }).toEqual({ rooms: { list: [] }, devices: {}, automations: {} });
}

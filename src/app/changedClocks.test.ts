import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type PhoneOnFriday, startPhoneOnFriday } from './testing/PhoneOnFriday';

// The app gets the right time from the cloud, because the phone's clock may be wrong. Each test starts on Friday at 12:00.

const HOUR = 3_600_000;
const DAY = 24 * HOUR;

let phone: PhoneOnFriday;
beforeEach(async () => {
  phone = await startPhoneOnFriday();
});
afterEach(() => void vi.useRealTimers());

it('the app gets the right time from the cloud again after the user has changed the clock', () => {
  phone.userSetsClock('14:00');
  phone.getTimeFromCloud(); // shows the app that the clock is two hours ahead

  phone.userSetsClock('15:00');
  phone.getTimeFromCloud();

  expect(phone.timeInApp()).toBe('Friday 12:00');
});

it('the app trusts a clock that goes back, because the user must have corrected it', () => {
  phone.userSetsClock('14:00');
  phone.getTimeFromCloud();

  phone.userSetsClock('12:00');
  expect(phone.timeInApp()).toBe('Friday 12:00');

  phone.passTime(DAY);
  expect(phone.timeInApp()).toBe('Saturday 12:00');
});

it('the app knows the right time if the user corrects the clock during a request', () => {
  phone.userSetsClock('14:00');
  phone.getTimeFromCloud();

  phone.getTimeSlowly({ meanwhile: () => phone.userSetsClock('12:00') }); // takes a minute

  expect(phone.timeInApp()).toBe('Friday 12:01');
});

it('after a logout, the app still remembers how wrong the clock is', async () => {
  phone.userSetsClock('14:00');
  phone.getTimeFromCloud();
  phone.logOut();
  phone.closeApp();

  phone.passTime(DAY);
  await phone.openAppOffline();

  expect(phone.timeInApp()).toBe('Saturday 12:00');
});

it('the app notices when it is opened that the user has corrected the clock', async () => {
  phone.userSetsClock('14:00');
  phone.useAppFor(5 * HOUR); // until 17:00, when the clock shows 19:00
  phone.closeApp();

  phone.userSetsClock('17:00');
  await phone.openAppOffline();

  expect(phone.timeInApp()).toBe('Friday 17:00');
});

it('the app doesn’t forget that the user has corrected the clock', async () => {
  phone.userSetsClock('14:00');
  phone.getTimeFromCloud();
  phone.closeApp();

  phone.userSetsClock('12:00');
  await phone.openAppOffline(); // it notices the correction
  phone.closeApp();

  phone.passTime(DAY);
  await phone.openAppOffline();

  expect(phone.timeInApp()).toBe('Saturday 12:00');
});

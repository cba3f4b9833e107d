import { setTimeout as sleep } from 'node:timers/promises';
import { expect } from 'vitest';
import { cloud, type Phone, startLoggedOutPhone, startPhone } from './phonesOfOneCloud';

/** Returns whether the phone knows the home: 'loading', 'unreachable' or 'known'. */
export const homeStatus = ({ store }: Phone): string => store.getState().home.status;

/**
 * Starts a phone, and logs in while the cloud can't return the home. `letCloudReturnHome` ends this.
 *
 * Only the first request for the home succeeds, because the login screen wouldn't accept the login without it. The phone
 * doesn't use the home of this response.
 */
export async function startPhoneWithoutHome(): Promise<Phone> {
  const phone = await startLoggedOutPhone();
  expect(homeStatus(phone)).toBe('loading');
  const unsubscribe = phone.store.subscribe(() => {
    if (!phone.store.getState().account.accountToken) return;
    cloud.faults.add({ what: 'GET /settings', status: 503 });
    unsubscribe();
  });
  await phone.logIn(cloud.demoAccount);
  expect(phone.devices()).toEqual([]);
  return phone;
}

export const letCloudReturnHome = (): void => cloud.faults.clear();

/** Waits until a phone has uploaded the home once. */
export const untilFirstUpload = (): Promise<void> =>
  expect.poll(() => cloud.journal.list('POST /settings')).toHaveLength(1);

/** Starts a phone that has read the home. It accepts the end of its login after 50 milliseconds, not 12 seconds. */
export async function startLoggedInPhone(): Promise<Phone> {
  const phone = await startPhone({ refusedInBackground: 50 });
  await phone.untilRead();
  return phone;
}

/** Makes the cloud refuse all requests of phones that have logged in before. */
export function endLoginsInCloud(): void {
  cloud.data.value.tokens = {};
}

/** Waits until the phone has accepted that its login has ended, and its last requests have arrived. */
export async function untilLoginHasEnded(phone: Phone): Promise<void> {
  const { accountToken } = phone.store.getState().account;
  await expect.poll(() => phone.isRefusedLogin(accountToken)).toBe(true);
  await sleep(300);
}

/** Returns the requests that the cloud gets in the next two seconds. A phone repeats failed ones after a second. */
export async function requestsInTwoSeconds(): Promise<string[]> {
  cloud.journal.clear();
  await sleep(2000);
  return cloud.journal.list().map(({ what }) => what);
}

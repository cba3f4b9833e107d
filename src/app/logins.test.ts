import { setTimeout as sleep } from 'node:timers/promises';
import { beforeEach, describe, expect, it } from 'vitest';
import {
  cloud,
  type Phone,
  roomsInCloud,
  settingsInCloud,
  startLoggedOutPhone,
  startPhone,
} from './testing/phonesOfOneCloud';

describe('if the cloud cannot return the home right after a login', () => {
  let phone: Phone;
  const homeStatus = () => phone.store.getState().home.status;
  beforeEach(async () => {
    phone = await startLoggedOutPhone();
    expect(homeStatus()).toBe('loading');

    await logInWithoutReadingHome(phone);
    expect(phone.devices()).toEqual([]);
  });

  it('the phone reports the home as unreachable until it can read it', async () => {
    expect(homeStatus()).toBe('unreachable');

    cloud.faults.clear();

    await expect.poll(homeStatus).toBe('known');
    expect(phone.devices()).toHaveLength(cloud.household.devices.length);
  });

  it('a new room does not overwrite the home that the phone has not read yet', async () => {
    expect(roomsInCloud()).toEqual(['Kitchen', 'Living room', 'Bedroom']);

    cloud.faults.clear();
    phone.addRoom('Attic'); // before the phone reads the home again

    await expect.poll(() => cloud.journal.list('POST /settings')).toHaveLength(1);
    await expect.poll(roomsInCloud).toEqual(['Kitchen', 'Living room', 'Bedroom', 'Attic']);
    expect(phone.rooms()).toEqual(['Kitchen', 'Living room', 'Bedroom', 'Attic']);
    expect(settingsInCloud().devices).toHaveLength(cloud.household.devices.length);
    expect(phone.devices()).toHaveLength(cloud.household.devices.length);
  });
});

it('a phone sends no more requests once the cloud has rejected its login', async () => {
  // The phone checks a rejected login again before it gives up. Here, it does so after 50 ms instead of 12 seconds.
  const phone = await startPhone({ refusedInBackground: 50 });
  await phone.untilRead();

  endAllLoginsInCloud();
  phone.addRoom('Attic'); // the cloud rejects the upload
  const { accountToken } = phone.store.getState().account;
  await expect.poll(() => phone.isRefusedLogin(accountToken)).toBe(true); // the phone has given up
  await sleep(300); // requests in flight still arrive
  cloud.journal.clear();

  await sleep(2000); // failed requests would be retried after a second

  expect(cloud.journal.list()).toEqual([]);
});

/** A login reads the home twice. After the first read, the user is logged in. Here, the second read fails. */
async function logInWithoutReadingHome(phone: Phone): Promise<void> {
  const firstResponse = phone.holdNextRead();
  const login = phone.logIn(cloud.demoAccount);
  await firstResponse.isHandled; // the cloud has responded, but the phone hasn't received it yet
  cloud.faults.add({ what: 'GET /settings', status: 503 }); // the second read fails
  firstResponse.release();
  await login;
}

function endAllLoginsInCloud(): void {
  cloud.data.value.tokens = {};
}

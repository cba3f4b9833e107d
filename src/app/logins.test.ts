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

describe('a phone that has logged in, but could not read the home', () => {
  let phone: Phone;
  const homeStatus = () => phone.store.getState().home.status;

  beforeEach(async () => {
    phone = await startLoggedOutPhone();
    expect(homeStatus()).toBe('loading');

    // The first read only checks the login. The phone reads the home again to show it.
    failAllReadsOfHomeAfterFirst();
    await phone.logIn(cloud.demoAccount);
    expect(phone.devices()).toEqual([]);
  });

  it('reports the home as unreachable until it can read it', async () => {
    expect(homeStatus()).toBe('unreachable');

    cloud.faults.clear();

    await expect.poll(homeStatus).toBe('known');
    expect(phone.devices()).toHaveLength(cloud.household.devices.length);
  });

  it('does not overwrite the home with a new room', async () => {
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
  const phone = await startPhoneThatGivesUpAfter({ milliseconds: 50 });
  await phone.untilRead();

  endAllLoginsInCloud();
  phone.addRoom('Attic'); // The cloud rejects this change.
  const { accountToken } = phone.store.getState().account;
  await expect.poll(() => phone.isRefusedLogin(accountToken)).toBe(true);
  await sleep(300); // Requests in flight still arrive.
  cloud.journal.clear();

  await sleep(2000); // Failed requests would be retried after a second.

  expect(cloud.journal.list()).toEqual([]);
});

function failAllReadsOfHomeAfterFirst(): void {
  cloud.faults.add({ what: 'GET /settings', times: 1 }); // has no effect, but the first read uses it up
  cloud.faults.add({ what: 'GET /settings', status: 503 });
}

/** Starts a phone that accepts that its login was rejected after this time, instead of 12 seconds. */
const startPhoneThatGivesUpAfter = ({ milliseconds }: { milliseconds: number }) =>
  startPhone({ refusedInBackground: milliseconds });

function endAllLoginsInCloud(): void {
  cloud.data.value.tokens = {};
}

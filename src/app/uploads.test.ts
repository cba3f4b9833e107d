import { beforeEach, describe, expect, it } from 'vitest';
import { wifiActions } from '#/devices/wifiSlice';
import type { HttpRequest } from '#/platform/http';
import { interceptRequests } from './testing/virtualHome/interceptRequests';
import { passTime, SECOND } from './testing/virtualHome/virtualTime';
import {
  alice,
  bob,
  carol,
  cloud,
  expectInTheEnd,
  letPhonesSync,
  startSharedHome,
} from './testing/virtualHome/virtualUsers';

// Phones upload the whole home after each change, and notify the other phones.
beforeEach(() => startSharedHome());

describe('a new room is uploaded only once', () => {
  let uploads: HttpRequest[];
  beforeEach(() => {
    uploads = [];
    interceptRequests(cloud, ({ proceed, ...request }) => {
      if (request.method === 'POST' && request.url.endsWith('/settings')) uploads.push(request);
      return proceed();
    });
  });

  it('although the other phones receive it, too', async () => {
    alice.addRoom('Attic');
    await letPhonesSync();

    expect(bob.rooms()).toContain('Attic');
    // The id of an upload ends with the action that has caused it.
    const requestIds = uploads.map(({ headers }) => headers?.['X-Request-Id']);
    expect(requestIds).toEqual([expect.stringMatching(/^.{36}-rooms\/addRoom$/)]);
  });

  it('even if it was added while the phone read the home', async () => {
    alice.loseChannelUnnoticed(); // so that only uploads change the home in the cloud
    void alice.readHome();
    const oldHome = await alice.holdNext('response with the home');

    alice.addRoom('Attic');
    await oldHome.arrive();
    await letPhonesSync();

    expect(uploads).toHaveLength(1);
    await expectInTheEnd({ rooms: ['Room 1', 'Room 2', 'Room 3', 'Attic'] });
  });
});

// The cloud takes 50 milliseconds for each response here.
describe('within 0.2 seconds, other phones', () => {
  beforeEach(letPhonesSync);

  it('show a new room', async () => {
    alice.addRoom('Attic');
    await passTime(0.2 * SECOND);

    for (const user of [bob, carol])
      expect(user.rooms(), user.name).toEqual(['Room 1', 'Room 2', 'Room 3', 'Attic']);
  });

  it('hide a removed room', async () => {
    alice.removeRoom('Room 3');
    await passTime(0.2 * SECOND);

    for (const user of [bob, carol]) expect(user.rooms(), user.name).toEqual(['Room 1', 'Room 2']);
  });
});

it('a phone keeps new Wi-Fi credentials while the cloud still has the old ones', async () => {
  cloud.storedAccount.settings.configuration.ssid = 'Old network';
  const credentials = { ssid: 'Garden', password: 'roses-and-tulips' };

  alice.dispatch(wifiActions.setWifiCredentials(credentials));
  alice.addRoom('Attic'); // Before the phone uploads the room, it reads the home.
  await letPhonesSync();

  expect(cloud.storedAccount.settings.configuration.ssid).toBe('Garden');
  expect(alice.getState().wifi).toMatchObject(credentials);
});

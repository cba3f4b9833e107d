import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { connectionActions } from '#/devices/connectionsSlice';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * The app finds its devices at home in two ways: it scans the network for newer ones, which announce themselves, and it
 * calls the older ones, which then connect to the phone.
 */

let home: PretendHome;
let lamp: PretendDevice;
let newerLamp: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addDevice('lamp');
  newerLamp = home.addNewerDevice('newer-lamp');
});
afterEach(() => home.stop());

describe('a phone that leaves the Wi-Fi', () => {
  beforeEach(async () => {
    await home.startAndFinishSearching();
    expect(home.routeTo(lamp)).toBe('local connected');
    expect(home.routeTo(newerLamp)).toBe('local connected');
    home.cloud.requests.length = 0; // only requests after leaving the Wi-Fi count
    home.leaveWifi();
  });

  it('reaches its devices through the cloud after two seconds', async () => {
    await vi.advanceTimersByTimeAsync(1_999);
    expect(home.cloud.requests).toEqual([]);

    await vi.advanceTimersByTimeAsync(10);
    expect(home.routeTo(lamp)).toBe('cloud connected');
    expect(home.routeTo(newerLamp)).toBe('cloud connected');
  });

  it('reconnects its devices at home when it returns', async () => {
    await vi.advanceTimersByTimeAsync(3_000);
    expect(home.routeTo(lamp)).toBe('cloud connected');
    expect(home.routeTo(newerLamp)).toBe('cloud connected');

    home.joinWifi('Home');
    await vi.advanceTimersByTimeAsync(12_000);

    expect(home.routeTo(lamp)).toBe('local connected');
    expect(home.routeTo(newerLamp)).toBe('local connected');
  });
});

describe('a phone that joins a Wi-Fi', () => {
  /** The app has started to call its devices, once a second and 15 times in all. */
  const STARTED_SERIES_OF_15_CALLS = [{ repeat: 15, interval: 1_000 }];

  beforeEach(async () => {
    home.leaveWifi();
    await home.startAndFinishSearching();
    home.forgetCalls();
  });

  it('scans the network for five seconds if it is at home', async () => {
    home.joinWifi('Home');

    await vi.advanceTimersByTimeAsync(4_900);
    expect(home.isScanning).toBe(true);

    await vi.advanceTimersByTimeAsync(200);
    expect(home.isScanning).toBe(false);
  });

  it('starts to call its devices after two seconds if it is at home', async () => {
    home.joinWifi('Home');

    await vi.advanceTimersByTimeAsync(1_999);
    expect(home.seriesOfCalls()).toEqual([]);

    await vi.advanceTimersByTimeAsync(10);
    expect(home.seriesOfCalls()).toEqual(STARTED_SERIES_OF_15_CALLS);
  });

  it('starts to call its devices, but does not scan the network, if nobody is logged in', async () => {
    home.store.dispatch(accountActions.setAccountToken(''));
    home.joinWifi('Home');
    await vi.advanceTimersByTimeAsync(100);
    expect(home.isScanning).toBe(false);

    await vi.advanceTimersByTimeAsync(2_000);
    expect(home.seriesOfCalls()).toEqual(STARTED_SERIES_OF_15_CALLS);
  });

  it.each([
    ['belongs to someone else', 'Café'],
    ['has a name that the app may not read', null],
  ])('does not search for devices if the network %s', async (_, name) => {
    home.joinWifi(name);
    await vi.advanceTimersByTimeAsync(100);
    expect(home.isScanning).toBe(false);

    await vi.advanceTimersByTimeAsync(5_000);
    expect(home.seriesOfCalls()).toEqual([]);
  });
});

it('the app keeps scanning while a setup waits for its device', async () => {
  home.start();
  await vi.advanceTimersByTimeAsync(10_000); // the scan at the start is over
  expect(home.isScanning).toBe(false);

  home.store.dispatch(connectionActions.setOnboardingMode('listening'));
  await vi.advanceTimersByTimeAsync(60_000);

  expect(home.isScanning).toBe(true);
});

it('the app requests the state of its devices when the user opens it again', async () => {
  await home.startAndConnect();
  expect(home.routeTo(lamp)).toBe('local connected');
  lamp.receivedTypes.length = 0;

  const userReturnsToApp = new Event('visibilitychange');
  document.dispatchEvent(userReturnsToApp);
  await vi.advanceTimersByTimeAsync(0);

  expect(lamp.receivedTypes).toEqual(['request']);
});

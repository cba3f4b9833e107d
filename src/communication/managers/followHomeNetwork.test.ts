import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { connectionActions } from '#/devices/connectionsSlice';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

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
    home.start();
    await vi.advanceTimersByTimeAsync(20_000);
    expect(home.routeTo(lamp)).toBe('local connected');
    expect(home.routeTo(newerLamp)).toBe('local connected');
    home.cloud.requests.length = 0;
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
    await vi.advanceTimersByTimeAsync(2_009);
    home.joinWifi('Home');
    await vi.advanceTimersByTimeAsync(12_000);

    expect(home.routeTo(lamp)).toBe('local connected');
    expect(home.routeTo(newerLamp)).toBe('local connected');
  });
});

describe('a phone that joins a Wi-Fi', () => {
  const FIFTEEN_CALLS = { repeat: 15, interval: 1_000 };

  beforeEach(async () => {
    home.leaveWifi();
    home.start();
    await vi.advanceTimersByTimeAsync(33_000); // the scans and calls after the start are over
    home.forgetCalls();
  });

  it('scans the home network for five seconds, and calls the devices there after two', async () => {
    home.joinWifi('Home');

    await vi.advanceTimersByTimeAsync(1_999);
    expect(home.isScanning).toBe(true);
    expect(home.seriesOfCalls()).toEqual([]);

    await vi.advanceTimersByTimeAsync(10);
    expect(home.seriesOfCalls()).toEqual([FIFTEEN_CALLS]);

    await vi.advanceTimersByTimeAsync(3_100);
    expect(home.isScanning).toBe(false);
  });

  it('only calls the devices at home if nobody is logged in', async () => {
    home.store.dispatch(accountActions.setAccountToken(''));
    home.joinWifi('Home');
    await vi.advanceTimersByTimeAsync(100);
    expect(home.isScanning).toBe(false);

    await vi.advanceTimersByTimeAsync(2_000);
    expect(home.seriesOfCalls()).toEqual([FIFTEEN_CALLS]);
  });

  it.each([
    ['belongs to someone else', 'Café'],
    ['has a name that it may not read', null],
  ])('does not search it for devices if it %s', async (_, name) => {
    home.joinWifi(name);
    await vi.advanceTimersByTimeAsync(100);
    expect(home.isScanning).toBe(false);

    await vi.advanceTimersByTimeAsync(5_000);
    expect(home.seriesOfCalls()).toEqual([]);
  });
});

it('keeps scanning while a setup waits for its device', async () => {
  home.start();
  await vi.advanceTimersByTimeAsync(10_000);
  home.store.dispatch(connectionActions.setOnboardingMode('listening'));

  await vi.advanceTimersByTimeAsync(60_000);

  expect(home.isScanning).toBe(true);
});

it('requests the state of a device when the user returns to the app', async () => {
  await home.startAndConnect();
  expect(home.routeTo(lamp)).toBe('local connected');
  lamp.receivedTypes.length = 0;

  document.dispatchEvent(new Event('visibilitychange'));
  await vi.advanceTimersByTimeAsync(0);

  expect(lamp.receivedTypes).toEqual(['request']);
});

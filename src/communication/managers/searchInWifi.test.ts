import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { PretendHome } from './testing/PretendHome';

/*
 * The app finds newer lamps by scanning the network, because they announce themselves. Older lamps connect to the phone
 * when the app calls them.
 */

let home: PretendHome;

beforeEach(async () => {
  home = new PretendHome();
  home.addDevice('older-lamp');
  home.addNewerDevice('newer-lamp');
  home.leaveWifi();
  await home.startAndFinishSearching();
  home.forgetCalls();
});
afterEach(() => home.stop());

/** The app has started to call older lamps: 15 times, once a second. */
const STARTED_CALLS = [{ repeat: 15, interval: 1_000 }];

describe('when the phone comes home, the app', () => {
  it('scans the network for five seconds', async () => {
    home.joinWifi('Home');

    await vi.advanceTimersByTimeAsync(4_999);
    expect(home.isScanning).toBe(true);

    await vi.advanceTimersByTimeAsync(1);
    expect(home.isScanning).toBe(false);
  });

  it('starts to call older lamps after two seconds', async () => {
    home.joinWifi('Home');

    await vi.advanceTimersByTimeAsync(1_999);
    expect(home.seriesOfCalls()).toEqual([]);

    await vi.advanceTimersByTimeAsync(1);
    expect(home.seriesOfCalls()).toEqual(STARTED_CALLS);
  });

  it('only calls older lamps if nobody is logged in, because newer ones need a login', async () => {
    home.store.dispatch(accountActions.setAccountToken(''));
    home.joinWifi('Home');

    await vi.advanceTimersByTimeAsync(2_000);

    expect(home.isScanning).toBe(false);
    expect(home.seriesOfCalls()).toEqual(STARTED_CALLS);
  });
});

it.each([
  ['that belongs to someone else', 'Café'],
  ['whose name it may not read', null],
])('the app does not search for lamps in a Wi-Fi %s', async (_, name) => {
  home.joinWifi(name);

  await vi.advanceTimersByTimeAsync(3_000);

  expect(home.isScanning).toBe(false);
  expect(home.seriesOfCalls()).toEqual([]);
});

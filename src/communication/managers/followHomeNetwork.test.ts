import { beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { connectionActions } from '#/devices/connectionsSlice';
import { repeatBroadcastSignal } from '../discovery/broadcastSagas';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * The app finds newer lamps by scanning the network, because they announce themselves. Older lamps connect to the phone
 * when the app calls them, which begins with a `repeatBroadcastSignal`.
 */

let home: PretendHome;
let olderLamp: PretendDevice;
let newerLamp: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  olderLamp = home.addDevice('lamp-older');
  newerLamp = home.addNewerDevice('lamp-newer');
});

const routesToLamps = () => ({ older: home.routeTo(olderLamp), newer: home.routeTo(newerLamp) });

describe('when the phone leaves the Wi-Fi, the app', () => {
  beforeEach(async () => {
    await home.startAndFinishSearching();
    expect(routesToLamps()).toEqual({ older: 'local connected', newer: 'local connected' });
  });

  it('connects its lamps through the cloud after two seconds', async () => {
    home.cloud.takeRequests();
    home.leaveWifi();

    await vi.advanceTimersByTimeAsync(1_999);
    expect(home.cloud.takeRequests()).toEqual([]);

    await vi.advanceTimersByTimeAsync(1);
    expect(routesToLamps()).toEqual({ older: 'cloud connected', newer: 'cloud connected' });
  });

  it('connects its lamps at home again within three seconds after the phone’s return', async () => {
    home.leaveWifi();
    await vi.advanceTimersByTimeAsync(2_000);
    expect(routesToLamps()).toEqual({ older: 'cloud connected', newer: 'cloud connected' });

    home.joinWifi('Home');
    await vi.advanceTimersByTimeAsync(3_000);

    expect(routesToLamps()).toEqual({ older: 'local connected', newer: 'local connected' });
  });
});

describe('when the phone joins a Wi-Fi, the app', () => {
  beforeEach(async () => {
    home.leaveWifi();
    await home.startAndFinishSearching();
    home.takeSignals(repeatBroadcastSignal);
  });

  it('scans the network for five seconds if it is the home’s Wi-Fi', async () => {
    home.joinWifi('Home');

    await vi.advanceTimersByTimeAsync(4_999);
    expect(home.isScanning).toBe(true);

    await vi.advanceTimersByTimeAsync(1);
    expect(home.isScanning).toBe(false);
  });

  it('starts to call older lamps after two seconds if it is the home’s Wi-Fi', async () => {
    home.joinWifi('Home');

    await vi.advanceTimersByTimeAsync(1_999);
    expect(home.takeSignals(repeatBroadcastSignal)).toEqual([]);

    await vi.advanceTimersByTimeAsync(1);
    expect(home.takeSignals(repeatBroadcastSignal)).toEqual([{ repeat: 15, interval: 1_000 }]);
  });

  it('calls only older lamps while nobody is logged in, because newer ones need a login', async () => {
    home.store.dispatch(accountActions.setAccountToken(''));
    home.joinWifi('Home');

    await vi.advanceTimersByTimeAsync(2_000);

    expect(home.isScanning).toBe(false);
    expect(home.takeSignals(repeatBroadcastSignal)).toHaveLength(1);
  });

  it.each([
    ['the Wi-Fi belongs to someone else', 'Café'],
    ['it may not read the Wi-Fi’s name', null],
  ])('does not search for lamps if %s', async (_, name) => {
    home.joinWifi(name);

    await vi.advanceTimersByTimeAsync(3_000);

    expect(home.isScanning).toBe(false);
    expect(home.takeSignals(repeatBroadcastSignal)).toEqual([]);
  });
});

it('the app keeps scanning while a setup waits for its device', async () => {
  await home.startAndFinishSearching();
  expect(home.isScanning).toBe(false);

  home.store.dispatch(connectionActions.setOnboardingMode('listening'));
  await vi.advanceTimersByTimeAsync(60_000);

  expect(home.isScanning).toBe(true);
});

it('the app requests the state of its lamps when the user opens it again', async () => {
  await home.startAndConnect();
  olderLamp.takeMessageTypes();

  document.dispatchEvent(new Event('visibilitychange'));
  await vi.advanceTimersByTimeAsync(0);

  expect(olderLamp.takeMessageTypes()).toEqual(['request']);
});

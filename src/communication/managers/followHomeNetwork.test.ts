import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { connectionActions } from '#/devices/connectionsSlice';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

let home: PretendHome;
let olderLamp: PretendDevice;
let newerLamp: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  olderLamp = home.addDevice('older-lamp'); // connects to the phone when the app calls it
  newerLamp = home.addNewerDevice('newer-lamp'); // announces itself when the app scans the network
});
afterEach(() => home.stop());

describe('when the phone leaves the Wi-Fi, the app', () => {
  beforeEach(async () => {
    await home.startAndFinishSearching();
    expect(routesToLamps()).toEqual({ older: 'local connected', newer: 'local connected' });
  });

  it('connects its lamps through the cloud after two seconds', async () => {
    home.cloud.requests.length = 0; // only requests from now on count
    home.leaveWifi();

    await home.advanceClock(1_999);
    expect(home.cloud.requests).toEqual([]);

    await home.advanceClock(1);
    expect(routesToLamps()).toEqual({ older: 'cloud connected', newer: 'cloud connected' });
  });

  it('connects its lamps at home again within three seconds after the phone’s return', async () => {
    home.leaveWifi();
    await home.advanceClock(2_000);
    expect(routesToLamps()).toEqual({ older: 'cloud connected', newer: 'cloud connected' });

    home.joinWifi('Home');
    await home.advanceClock(3_000);

    expect(routesToLamps()).toEqual({ older: 'local connected', newer: 'local connected' });
  });
});

it('the app keeps scanning while a setup waits for its device', async () => {
  await home.startAndFinishSearching();
  expect(home.isScanning).toBe(false);

  home.store.dispatch(connectionActions.setOnboardingMode('listening'));
  await home.advanceClock(60_000);

  expect(home.isScanning).toBe(true);
});

it('the app requests the state of its lamps when the user opens it again', async () => {
  await home.startAndConnect();
  expect(routesToLamps()).toEqual({ older: 'local connected', newer: 'local connected' });
  olderLamp.receivedTypes.length = 0;

  await home.userReturnsToApp();

  expect(olderLamp.receivedTypes).toEqual(['request']);
});

function routesToLamps() {
  return { older: home.routeTo(olderLamp), newer: home.routeTo(newerLamp) };
}

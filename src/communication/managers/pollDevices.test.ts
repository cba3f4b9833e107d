import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { connectionActions } from '#/devices/connectionsSlice';
import { wifiActions } from '#/devices/wifiSlice';
import { useConnectionStore } from '../connections/connectionStore';
import { useDeviceStateStore } from '../connections/deviceStateStore';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * Newer lamps report their changes only to the cloud, which passes them on to the phones. If that isn't possible, the
 * app polls the lamps: it requests their state every three seconds.
 */

let home: PretendHome;
let lamp: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addNewerDevice('lamp');
});
afterEach(() => home.stop());

/** Makes the router keep the lamp off the internet, or give it access again. The cloud reports that to the phone. */
function setInternetAccess(hasInternet: boolean): void {
  lamp.hasInternet = hasInternet;
  home.cloud.reportConnection(lamp);
}

describe('changes by another phone appear within three seconds', () => {
  async function expectChangesToAppear(): Promise<void> {
    for (const status of ['on', 'off', 'on']) {
      lamp.state.status = status;
      await vi.advanceTimersByTimeAsync(3_000);
      expect(home.shownState(lamp)?.status).toBe(status);
    }
  }

  it('while the cloud is down', async () => {
    await home.startAndFinishSearching();
    home.cloud.isUp = false;

    await expectChangesToAppear();
  });

  it('while the phone has no internet', async () => {
    await home.startAndFinishSearching();
    home.store.dispatch(wifiActions.setNetState({ type: 'wifi', isInternetReachable: false }));

    await expectChangesToAppear();
  });

  it('while the lamp has no internet', async () => {
    await home.startAndFinishSearching();
    setInternetAccess(false);

    await expectChangesToAppear();
  });

  it('while the lamp has no internet, even if the phone has missed the cloud’s report', async () => {
    await home.startAndFinishSearching();
    home.cloud.isUp = false;
    await vi.advanceTimersByTimeAsync(5_000); // some time during the outage
    setInternetAccess(false); // the phone misses the cloud's report, because the cloud is down
    home.cloud.reopenChannel(); // the outage is over
    await vi.advanceTimersByTimeAsync(3_000);

    await expectChangesToAppear();
  });

  it('while the lamp has no internet, even after a logout and a login', async () => {
    await home.startAndFinishSearching();
    setInternetAccess(false);
    await logOutAndIn();

    await expectChangesToAppear();
  });

  it('if the lamp has never been connected to the cloud', async () => {
    lamp.hasInternet = false; // from the start, so the cloud has no change to report
    await home.startAndFinishSearching();

    await expectChangesToAppear();
  });
});

/** Does what a logout and a login do to the connections, and waits until the lamp is connected again. */
async function logOutAndIn(): Promise<void> {
  useConnectionStore.getState().setAllConnections({});
  useDeviceStateStore.getState().resetAllState();
  home.cloud.reopenChannel();
  home.announce(lamp);
  await vi.advanceTimersByTimeAsync(3_000);
}

describe('a lamp is not polled', () => {
  it('while the app still waits for its answer to the previous poll', async () => {
    await home.startAndFinishSearching();
    home.cloud.isUp = false;
    home.delay = () => 8_000; // of each answer
    home.requestedUrls.length = 0;

    await vi.advanceTimersByTimeAsync(22_000);

    const polls = home.requestedUrls.filter((url) => url.includes(lamp.address));
    expect(polls).toHaveLength(3); // after 3, 12 and 21 seconds, not every 3 seconds
  });

  it('while another device is being set up', async () => {
    await home.startAndFinishSearching();
    home.cloud.isUp = false;
    home.store.dispatch(connectionActions.setOnboardingMode('running'));
    const answers = vi.spyOn(lamp, 'answer');

    await vi.advanceTimersByTimeAsync(30_000);

    expect(answers).not.toHaveBeenCalled();
  });
});

describe('when the router gives a lamp access to the internet, the app', () => {
  beforeEach(async () => {
    lamp.hasInternet = false;
    await home.startAndFinishSearching();
    setInternetAccess(true);
    // The app now requests the lamp's address from the cloud once, which isn't polling.
    await vi.advanceTimersByTimeAsync(15_000);
  });

  it('stops polling the lamp', async () => {
    const answers = vi.spyOn(lamp, 'answer');
    await vi.advanceTimersByTimeAsync(60_000);

    expect(answers).not.toHaveBeenCalled();
  });

  it('does not poll the cloud instead', async () => {
    home.cloud.requests.length = 0;
    await vi.advanceTimersByTimeAsync(60_000);

    expect(home.cloud.requests).toEqual([]);
  });
});

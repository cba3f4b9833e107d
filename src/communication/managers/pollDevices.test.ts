import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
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

/** The cloud notices this, and reports it to the phone. */
function cutLampOffInternet(): void {
  lamp.hasInternet = false;
  home.cloud.reportConnection(lamp);
}

describe('changes by another phone appear within three seconds', () => {
  async function expectChangesToAppear(): Promise<void> {
    for (const status of ['on', 'off']) {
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
    cutLampOffInternet();

    await expectChangesToAppear();
  });

  it('while the lamp has no internet, even if the phone has missed the cloud’s report', async () => {
    await home.startAndFinishSearching();
    home.cloud.isUp = false; // so its report is lost
    cutLampOffInternet();
    home.cloud.reopenChannel();
    await vi.advanceTimersByTimeAsync(3_000);

    await expectChangesToAppear();
  });

  it('while the lamp has no internet, even after a logout and a login', async () => {
    await home.startAndFinishSearching();
    cutLampOffInternet();
    await logOutAndIn();

    await expectChangesToAppear();
  });

  it('while the lamp has no internet, from the start', async () => {
    lamp.hasInternet = false;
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

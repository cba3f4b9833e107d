import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { connectionActions } from '#/devices/connectionsSlice';
import { wifiActions } from '#/devices/wifiSlice';
import { useConnectionStore } from '../connections/connectionStore';
import { useDeviceStateStore } from '../connections/deviceStateStore';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

let home: PretendHome;
let lamp: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addNewerDevice('lamp');
});
afterEach(() => home.stop());

/** Starts the app, and waits until all requests after the start are over. */
async function startAndWait(): Promise<void> {
  home.start();
  await vi.advanceTimersByTimeAsync(20_000);
}

/** Makes the router block the lamp's internet access, or allow it again. */
function setInternetAccess(isOnline: boolean): void {
  lamp.isOnline = isOnline;
  home.cloud.sendEvent('deviceState', { deviceId: lamp.id, state: { connected: isOnline } });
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
    await startAndWait();
    home.cloud.isUp = false;

    await expectChangesToAppear();
  });

  it('while the phone has no internet', async () => {
    await startAndWait();
    home.store.dispatch(wifiActions.setNetState({ type: 'wifi', isInternetReachable: false }));

    await expectChangesToAppear();
  });

  it('while the router keeps the lamp off the internet', async () => {
    await startAndWait();
    setInternetAccess(false);

    await expectChangesToAppear();
  });

  it('while the router keeps the lamp off the internet, even if that began while the cloud was down', async () => {
    await startAndWait();
    home.cloud.isUp = false;
    await vi.advanceTimersByTimeAsync(5_000);
    setInternetAccess(false);
    home.cloud.isUp = true;
    home.cloud.sendEvent('connect');
    await vi.advanceTimersByTimeAsync(3_000);

    await expectChangesToAppear();
  });

  it('while the router keeps the lamp off the internet, even after a logout and a login', async () => {
    await startAndWait();
    setInternetAccess(false);
    useConnectionStore.getState().setAllConnections({});
    useDeviceStateStore.getState().resetAllState();
    home.cloud.sendEvent('connect'); // a logout reopens the channel
    home.announce(lamp);
    await vi.advanceTimersByTimeAsync(3_000);

    await expectChangesToAppear();
  });

  it('if the lamp has never been connected to the cloud', async () => {
    lamp.isOnline = false;
    await startAndWait();

    await expectChangesToAppear();
  });
});

describe('a lamp gets no polls', () => {
  it('before it has answered the previous one', async () => {
    await startAndWait();
    home.cloud.isUp = false;
    home.delay = () => 8_000;
    const polls = vi.spyOn(lamp, 'answer');

    await vi.advanceTimersByTimeAsync(20_000);

    expect(polls).toHaveBeenCalledTimes(2);
  });

  it('while another device is being set up', async () => {
    await startAndWait();
    home.cloud.isUp = false;
    home.store.dispatch(connectionActions.setOnboardingMode('running'));
    const polls = vi.spyOn(lamp, 'answer');

    await vi.advanceTimersByTimeAsync(30_000);

    expect(polls).not.toHaveBeenCalled();
  });

  it('once it is connected to the cloud, which is looked up only once', async () => {
    lamp.isOnline = false;
    await startAndWait();
    setInternetAccess(true);
    await vi.advanceTimersByTimeAsync(15_000); // time for the lamp's address to be looked up once
    const polls = vi.spyOn(lamp, 'answer');
    home.cloud.requests.length = 0;

    await vi.advanceTimersByTimeAsync(60_000);

    expect(polls).not.toHaveBeenCalled();
    expect(home.cloud.requests).toEqual([]);
  });
});

import { beforeEach, describe, expect, it, vi } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import { wifiActions } from '#/devices/wifiSlice';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

const { updateDevice } = deviceActions;

/** How often the app tries to reach a device at home again that it has connected through the cloud. */
const INTERVAL = 15_000;

describe('a lamp that is connected through the cloud because its server at home has stopped', () => {
  let home: PretendHome;
  let lamp: PretendDevice;

  beforeEach(async () => {
    home = new PretendHome(); // also starts the fake clock
    lamp = home.addNewerDevice('lamp');
    await home.startAndFinishSearching();

    lamp.isServing = false;
    lamp.isAnnounced = false; // the network drops the lamp's announcements
    void home.connectionTo(lamp)!.client!.ping(); // makes the app notice that it can't reach the server
    await vi.advanceTimersByTimeAsync(0);
    expect(home.routeTo(lamp)).toBe('cloud connected');
  });

  it.each([
    ['it installs an update', updateDevice({ localDeviceId: 'lamp', updateState: 'INSTALLING' })],
    // Only the app's own record changes. The lamp could still be reached, so the app must not even try.
    ['the phone is not on Wi-Fi', wifiActions.setNetState({ type: 'cellular' })],
  ])('does not reconnect at home while %s', async (_, action) => {
    home.store.dispatch(action);

    lamp.isServing = true;
    await vi.advanceTimersByTimeAsync(3 * INTERVAL);

    expect(home.routeTo(lamp)).toBe('cloud connected');
  });

  it('reconnects at its last known address when the server is back, even after 14 failed attempts', async () => {
    await vi.advanceTimersByTimeAsync(14 * INTERVAL);

    lamp.isServing = true;
    await vi.advanceTimersByTimeAsync(INTERVAL);

    expect(home.routeTo(lamp)).toBe('local connected');
  });

  describe('after 15 attempts of the app have failed', () => {
    beforeEach(async () => {
      await vi.advanceTimersByTimeAsync(15 * INTERVAL);
      lamp.isServing = true;
    });

    it('does not reconnect at home, because the app has given up', async () => {
      await vi.advanceTimersByTimeAsync(4 * INTERVAL);

      expect(home.routeTo(lamp)).toBe('cloud connected');
    });

    it('reconnects at home as soon as it announces itself', async () => {
      lamp.isAnnounced = true; // the network no longer drops the announcements
      home.announce(lamp);
      await vi.advanceTimersByTimeAsync(0);

      expect(home.routeTo(lamp)).toBe('local connected');
    });
  });
});

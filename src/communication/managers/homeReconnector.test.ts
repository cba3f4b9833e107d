import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import { wifiActions } from '#/devices/wifiSlice';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/** How often the app tries to reconnect devices at home. */
const INTERVAL = 15_000;

let home: PretendHome;
let lamp: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addNewerDevice('lamp');
});
afterEach(() => home.stop());

describe('a lamp that is connected through the cloud because its server has stopped', () => {
  beforeEach(async () => {
    home.start();
    await vi.advanceTimersByTimeAsync(INTERVAL + 1_000); // the first try after a start is skipped
    lamp.isAnnounced = false;
    lamp.isServing = false;
    void home.connectionTo(lamp)?.client?.ping();
    await vi.advanceTimersByTimeAsync(0);
    expect(home.routeTo(lamp)).toBe('cloud connected');
  });

  it('reconnects at its last known address when the server is back', async () => {
    lamp.isServing = true;
    await vi.advanceTimersByTimeAsync(INTERVAL);

    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it('does not reconnect at home while it installs an update', async () => {
    home.store.dispatch(deviceActions.updateDevice({ localDeviceId: lamp.id, updateState: 'INSTALLING' }));

    lamp.isServing = true;
    await vi.advanceTimersByTimeAsync(40_000);

    expect(home.routeTo(lamp)).toBe('cloud connected');
  });

  it('does not reconnect at home while the phone is not on Wi-Fi', async () => {
    home.store.dispatch(wifiActions.setNetState({ type: 'cellular' }));

    lamp.isServing = true;
    await vi.advanceTimersByTimeAsync(40_000);

    expect(home.routeTo(lamp)).toBe('cloud connected');
  });

  it('reconnects only when it announces itself after 15 tries have failed', async () => {
    await vi.advanceTimersByTimeAsync(15 * INTERVAL);
    lamp.isServing = true;
    await vi.advanceTimersByTimeAsync(60_000);
    expect(home.routeTo(lamp)).toBe('cloud connected');

    lamp.isAnnounced = true;
    home.announce(lamp);
    await vi.advanceTimersByTimeAsync(0);
    expect(home.routeTo(lamp)).toBe('local connected');
  });
});

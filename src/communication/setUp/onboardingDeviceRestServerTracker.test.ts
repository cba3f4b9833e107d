import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { PretendDevice } from '../managers/testing/PretendDevice';
import { PretendHome } from '../managers/testing/PretendHome';
import {
  RestServerConnectionState,
  onboardingDeviceRestServerTracker as tracker,
} from './onboardingDeviceRestServerTracker';

const { CONNECTED, CONNECTION_SKIPPED_OR_FAILED } = RestServerConnectionState;

let home: PretendHome;
let lamp: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addNewerDevice('lamp');
  tracker.reset();
});
afterEach(() => home.stop());

describe('the server of a new lamp', () => {
  /** Checks that the server counts as ready after this time, and not a millisecond earlier. */
  async function expectReadyAfter(milliseconds: number): Promise<void> {
    void tracker.startHealthCheck(lamp.record.accessToken!, lamp.address);
    await vi.advanceTimersByTimeAsync(milliseconds - 1);
    expect(tracker.isServerReady()).toBe(false);

    await vi.advanceTimersByTimeAsync(1);
    expect(tracker.isServerReady()).toBe(true);
  }

  it('is ready after 9 seconds if it answers the first ping', async () => {
    await expectReadyAfter(9_000);
    expect(tracker.getServerState()).toBe(CONNECTED);
  });

  it('is ready after 11.5 seconds if it answers the second ping', async () => {
    lamp.isFrozen = true;
    setTimeout(() => lamp.thaw(), 10_000);

    await expectReadyAfter(11_500);
    expect(tracker.getServerState()).toBe(CONNECTED);
  });

  it('counts as ready after three pings without an answer, so that the app still tries to connect', async () => {
    lamp.isFrozen = true;

    await expectReadyAfter(15_500);
    expect(tracker.getServerState()).toBe(CONNECTION_SKIPPED_OR_FAILED);
  });
});

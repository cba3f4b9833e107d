import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { PretendDevice } from '../managers/testing/PretendDevice';
import { PretendHome } from '../managers/testing/PretendHome';
import {
  RestServerConnectionState,
  onboardingDeviceRestServerTracker as tracker,
} from './onboardingDeviceRestServerTracker';

/** How long a new lamp gets to join the network and start its server, before the app pings it. */
const START_TIME = 9_000;
/** How long the app waits for the answer to each of its three pings. */
const PING_TIMEOUT = 1_500;
const PAUSE_BETWEEN_PINGS = 1_000;

describe('the server of a new lamp', () => {
  let home: PretendHome;
  let lamp: PretendDevice;

  beforeEach(() => {
    home = new PretendHome();
    lamp = home.addNewerDevice('lamp');
    tracker.reset();
    void tracker.startHealthCheck(lamp.record.accessToken!, lamp.address);
  });

  /** Checks that the server counts as ready after this time, and not a millisecond earlier. */
  async function expectReadyAfter(milliseconds: number): Promise<void> {
    await vi.advanceTimersByTimeAsync(milliseconds - 1);
    expect(tracker.isServerReady()).toBe(false);

    await vi.advanceTimersByTimeAsync(1);
    expect(tracker.isServerReady()).toBe(true);
  }

  it('is ready when it answers the first ping', async () => {
    await expectReadyAfter(START_TIME);

    expect(tracker.getServerState()).toBe(RestServerConnectionState.CONNECTED);
  });

  it('is ready when it answers the second ping', async () => {
    lamp.answersAtHome = false;
    await vi.advanceTimersByTimeAsync(START_TIME + PING_TIMEOUT); // the first ping has failed

    lamp.answersAtHome = true;
    await expectReadyAfter(PAUSE_BETWEEN_PINGS);

    expect(tracker.getServerState()).toBe(RestServerConnectionState.CONNECTED);
  });

  it('counts as ready even if it has answered none of three pings, or the app would never connect', async () => {
    lamp.answersAtHome = false;

    await expectReadyAfter(START_TIME + 3 * PING_TIMEOUT + 2 * PAUSE_BETWEEN_PINGS);

    expect(tracker.getServerState()).toBe(RestServerConnectionState.CONNECTION_SKIPPED_OR_FAILED);
  });
});

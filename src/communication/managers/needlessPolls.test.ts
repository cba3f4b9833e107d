import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { connectionActions } from '#/devices/connectionsSlice';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

// If the cloud can't report the changes of a newer lamp, the app polls the lamp: it requests its state every three seconds.

let home: PretendHome;
let lamp: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addNewerDevice('lamp');
});
afterEach(() => home.stop());

/** Returns how many requests the app sends to the lamp in the given time. */
async function countRequestsToLamp({ seconds }: { seconds: number }): Promise<number> {
  home.requestedUrls.length = 0;
  await vi.advanceTimersByTimeAsync(seconds * 1_000);
  return home.requestedUrls.filter((url) => url.includes(lamp.address)).length;
}

describe('while the cloud is down, a lamp is polled', () => {
  beforeEach(async () => {
    await home.startAndFinishSearching();
    home.cloud.isUp = false;
    expect(await countRequestsToLamp({ seconds: 30 })).toBe(10);
  });

  it('only when it has answered the previous poll', async () => {
    home.delay = () => 8_000; // each answer takes 8 seconds

    expect(await countRequestsToLamp({ seconds: 9 })).toBe(1); // instead of 3
    expect(await countRequestsToLamp({ seconds: 9 })).toBe(1);
  });

  it('only if no other device is being set up', async () => {
    home.store.dispatch(connectionActions.setOnboardingMode('running'));

    expect(await countRequestsToLamp({ seconds: 30 })).toBe(0);
  });
});

describe('when a lamp gets access to the internet, the app', () => {
  beforeEach(async () => {
    lamp.hasInternet = false;
    await home.startAndFinishSearching();
    expect(await countRequestsToLamp({ seconds: 30 })).toBe(10);

    lamp.hasInternet = true;
    home.cloud.reportConnection(lamp);
    // The app now requests the lamp's address from the cloud once, which isn't polling.
    await vi.advanceTimersByTimeAsync(15_000);
  });

  it('stops polling the lamp', async () => {
    expect(await countRequestsToLamp({ seconds: 60 })).toBe(0);
  });

  it('does not poll the cloud instead', async () => {
    home.cloud.requests.length = 0;
    await vi.advanceTimersByTimeAsync(60_000);

    expect(home.cloud.requests).toEqual([]);
  });
});

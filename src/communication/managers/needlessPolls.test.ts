import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { connectionActions } from '#/devices/connectionsSlice';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

// The cloud reports a lamp's changes to the app. While it can't, the app polls the lamp: it keeps requesting the lamp's
// state.

let home: PretendHome;
let lamp: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addNewerDevice('lamp');
});
afterEach(() => home.stop());

/** Returns how many requests the app sends to the lamp in the given time. */
async function countPolls({ seconds }: { seconds: number }): Promise<number> {
  home.requestedUrls.length = 0;
  await vi.advanceTimersByTimeAsync(seconds * 1_000);
  return home.requestedUrls.filter((url) => url.includes(lamp.address)).length;
}

describe('while the cloud is down, a lamp', () => {
  beforeEach(async () => {
    await home.startAndFinishSearching();
    home.cloud.isUp = false;
  });

  it('is polled every three seconds', async () => {
    expect(await countPolls({ seconds: 30 })).toBe(10);
  });

  it('is not polled again before it has answered', async () => {
    home.delayAnswers({ seconds: 8 });

    expect(await countPolls({ seconds: 3 })).toBe(1);
    expect(await countPolls({ seconds: 6 })).toBe(0);
    expect(await countPolls({ seconds: 3 })).toBe(1); // the answer has arrived in the meantime
  });

  it('is not polled during the setup of another device', async () => {
    home.store.dispatch(connectionActions.setOnboardingMode('running'));

    expect(await countPolls({ seconds: 30 })).toBe(0);
  });
});

describe('when a lamp gets access to the internet', () => {
  beforeEach(async () => {
    lamp.hasInternet = false;
    await home.startAndFinishSearching();
  });

  async function giveLampInternet(): Promise<void> {
    lamp.hasInternet = true;
    home.cloud.reportConnection(lamp);
    await vi.advanceTimersByTimeAsync(15_000); // the app now requests the lamp's address from the cloud, but only once
  }

  it('the app stops polling it', async () => {
    expect(await countPolls({ seconds: 30 })).toBe(10);

    await giveLampInternet();

    expect(await countPolls({ seconds: 60 })).toBe(0);
  });

  it('the app does not poll the cloud instead', async () => {
    await giveLampInternet();

    home.cloud.requests.length = 0;
    await vi.advanceTimersByTimeAsync(60_000);
    expect(home.cloud.requests).toEqual([]);
  });
});

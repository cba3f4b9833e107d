import { beforeEach, describe, expect, it, vi } from 'vitest';
import { connectionActions } from '#/devices/connectionsSlice';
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

/** Returns how many requests the app sends to the lamp in the given time. */
async function countPolls({ seconds }: { seconds: number }): Promise<number> {
  home.takeRequestedUrls();
  await vi.advanceTimersByTimeAsync(seconds * 1_000);
  return home.takeRequestedUrls().filter((url) => url.includes(lamp.address)).length;
}

describe('changes by another phone appear within three seconds', () => {
  beforeEach(() => home.startAndFinishSearching());

  async function expectChangesWithinThreeSeconds(): Promise<void> {
    for (const status of ['on', 'off']) {
      lamp.state.status = status;
      await vi.advanceTimersByTimeAsync(3_000);
      expect(home.shownState(lamp)?.status).toBe(status);
    }
  }

  it.each([
    ['the cloud is down', () => Object.assign(home.cloud, { isUp: false })],
    ['the phone has no internet', () => home.loseInternet()],
    ['the lamp has no internet', () => home.cutOffInternet(lamp)],
  ])('while %s', async (_, interrupt) => {
    interrupt();

    await expectChangesWithinThreeSeconds();
  });

  it('while the lamp has no internet, even if the cloud’s report of that was lost', async () => {
    home.cloud.isUp = false; // so its report is lost
    home.cutOffInternet(lamp);
    home.cloud.reopenChannel();
    await vi.advanceTimersByTimeAsync(3_000); // the app now requests what it has missed

    await expectChangesWithinThreeSeconds();
  });

  it('while the lamp has no internet, even after a logout and a login', async () => {
    home.cutOffInternet(lamp);
    useConnectionStore.getState().setAllConnections({}); // as a logout does
    useDeviceStateStore.getState().resetAllState();
    home.cloud.reopenChannel(); // as a login does
    home.announce(lamp);
    await vi.advanceTimersByTimeAsync(3_000); // the app now connects the lamp again

    await expectChangesWithinThreeSeconds();
  });
});

describe('while the cloud is down, a lamp', () => {
  beforeEach(async () => {
    await home.startAndFinishSearching();
    home.cloud.isUp = false;
  });

  it('is not polled again before it has answered', async () => {
    home.delay = () => 8_000; // of each answer, in milliseconds

    expect(await countPolls({ seconds: 3 })).toBe(1);
    expect(await countPolls({ seconds: 6 })).toBe(0);
    expect(await countPolls({ seconds: 3 })).toBe(1); // the answer has arrived in the meantime
  });

  it('is not polled during the setup of another device', async () => {
    home.store.dispatch(connectionActions.setOnboardingMode('running'));

    expect(await countPolls({ seconds: 30 })).toBe(0);
  });
});

it('if a lamp has no internet when the app starts, it is polled until it has', async () => {
  home.cutOffInternet(lamp);
  await home.startAndFinishSearching();
  expect(await countPolls({ seconds: 30 })).toBe(10);

  home.restoreInternet(lamp);
  await vi.advanceTimersByTimeAsync(15_000); // the app now requests the lamp's address from the cloud, but only once

  home.cloud.takeRequests();
  expect(await countPolls({ seconds: 60 })).toBe(0);
  expect(home.cloud.takeRequests()).toEqual([]); // the cloud isn't polled either
});

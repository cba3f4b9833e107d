import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * If a newer lamp doesn't announce itself, the app can search for it. First it requests the lamp's address from the
 * cloud. If the cloud reports none, the app looks up the lamp's host name. Then it checks that the lamp answers there.
 */

/** How long a search waits before each of its attempts. */
const INTERVAL = 7_000;

let home: PretendHome;
let lamp: PretendDevice;

beforeEach(async () => {
  home = new PretendHome();
  lamp = home.addUnannouncedDevice('kitchen-lamp');
  home.start();
  await vi.advanceTimersByTimeAsync(1_000);
});
afterEach(() => home.stop());

describe('the search for a lamp', () => {
  it('finds it by its host name if the cloud does not report its address', async () => {
    home.cloud.refuse('/devices', 500); // the request for the address
    home.searchFor(lamp);

    await vi.advanceTimersByTimeAsync(INTERVAL - 1);
    expect(home.routeTo(lamp)).toBe('cloud connected');

    await vi.advanceTimersByTimeAsync(1);
    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it('prefers the address from the cloud to that of a stranger with the lamp’s host name', async () => {
    const stranger = home.addUnannouncedDevice('stranger');
    stranger.hostName = lamp.hostName;
    lamp.hostName = 'another-name';

    home.searchFor(lamp);
    await vi.advanceTimersByTimeAsync(INTERVAL);

    expect(home.linkedAddressOf(lamp)).toBe(lamp.address);
    expect(stranger.receivedTokens).toEqual([]);
  });
});

describe('if another device answers in place of the lamp, the search continues until', () => {
  let otherDevice: PretendDevice;

  beforeEach(() => {
    // Because this device accepts the lamp's token, the app can only recognise it by its id.
    otherDevice = home.addUnannouncedDevice('other-device', { accessToken: lamp.record.accessToken });
  });

  async function searchAndFindOtherDevice(): Promise<void> {
    home.searchFor(lamp);
    await vi.advanceTimersByTimeAsync(INTERVAL);
    expect(otherDevice.receivedTokens).toHaveLength(1); // the app has requested its id
    expect(home.routeTo(lamp)).toBe('cloud connected');
  }

  it('the cloud reports the lamp’s real address', async () => {
    home.cloud.knownAddress = otherDevice.address;
    await searchAndFindOtherDevice();

    home.cloud.knownAddress = lamp.address;
    await vi.advanceTimersByTimeAsync(INTERVAL);

    expect(home.linkedAddressOf(lamp)).toBe(lamp.address);
  });

  it('the lamp has its host name back', async () => {
    home.cloud.refuse('/devices', 500); // so the app looks up the host name
    const { hostName } = lamp;
    otherDevice.hostName = hostName;
    lamp.hostName = 'another-name';
    await searchAndFindOtherDevice();

    otherDevice.hostName = 'another-name';
    lamp.hostName = hostName;
    await vi.advanceTimersByTimeAsync(INTERVAL);

    expect(home.linkedAddressOf(lamp)).toBe(lamp.address);
  });
});

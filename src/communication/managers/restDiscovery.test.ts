import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * If a newer lamp doesn't announce itself, the app can search for it. First it requests the lamp's address from the
 * cloud. If the cloud reports none, the app looks up the lamp's host name. Then it checks that the lamp answers there.
 * Only one search runs at a time.
 */

/** How long a search waits before each of its attempts. */
const INTERVAL = 7_000;

let home: PretendHome;
let lamp: PretendDevice;

/** Adds a device that is connected only through the cloud until the app searches for it. */
function addUnannouncedDevice(name: string, fields?: Parameters<PretendHome['addNewerDevice']>[1]) {
  const device = home.addNewerDevice(name, fields);
  device.isAnnounced = false;
  return device;
}

const searchFor = (device: PretendDevice) =>
  home.managers.localRest.runRestConnectionDiscoveryInterval(device.id, 'reason for the log');

beforeEach(async () => {
  home = new PretendHome();
  lamp = addUnannouncedDevice('kitchen-lamp');
  home.start();
  await vi.advanceTimersByTimeAsync(1_000);
});
afterEach(() => home.stop());

describe('the search for a lamp', () => {
  it('finds it by its host name if the cloud does not report its address', async () => {
    home.cloud.refuse('/devices', 500); // the request for the address
    searchFor(lamp);

    await vi.advanceTimersByTimeAsync(INTERVAL - 1);
    expect(home.routeTo(lamp)).toBe('cloud connected');

    await vi.advanceTimersByTimeAsync(1);
    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it('prefers the address from the cloud to that of a stranger with the lamp’s host name', async () => {
    // The app looks up the lamp's usual host name, which now leads to the stranger.
    const stranger = addUnannouncedDevice('stranger');
    stranger.hostName = lamp.hostName;
    lamp.hostName = 'another-name';

    searchFor(lamp);
    await vi.advanceTimersByTimeAsync(INTERVAL);

    expect(home.linkedAddressOf(lamp)).toBe(lamp.address);
    expect(stranger.receivedTokens).toEqual([]);
  });

  it('does not connect another device that answers at the address from the cloud', async () => {
    // Because this device accepts the lamp's token, the app can only recognise it by its id.
    const otherDevice = addUnannouncedDevice('other-device', { accessToken: lamp.record.accessToken });
    home.cloud.knownAddress = otherDevice.address; // the cloud reports this address for the lamp
    lamp.hostName = 'another-name'; // so the app can't find the lamp by its host name either

    searchFor(lamp);
    await vi.advanceTimersByTimeAsync(INTERVAL);
    expect(home.routeTo(lamp)).toBe('cloud connected');

    home.cloud.knownAddress = lamp.address;
    await vi.advanceTimersByTimeAsync(INTERVAL);
    expect(home.linkedAddressOf(lamp)).toBe(lamp.address);
  });

  it('is not ended by a search for a device that is already connected', async () => {
    const connectedLamp = home.addNewerDevice('connected-lamp');
    home.announce(connectedLamp);
    await vi.advanceTimersByTimeAsync(0);
    expect(home.routeTo(connectedLamp)).toBe('local connected');

    searchFor(lamp);
    searchFor(connectedLamp); // does nothing, because there is nothing to find
    await vi.advanceTimersByTimeAsync(INTERVAL);

    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it('ends when the app begins to search for another device', async () => {
    const otherLamp = addUnannouncedDevice('other-lamp');

    searchFor(lamp);
    await vi.advanceTimersByTimeAsync(INTERVAL - 2_000);
    searchFor(otherLamp);
    await vi.advanceTimersByTimeAsync(INTERVAL);

    expect(home.routeTo(lamp)).toBe('cloud connected');
    expect(home.routeTo(otherLamp)).toBe('local connected');
  });

  it('can succeed in its fifth attempt', async () => {
    lamp.isServing = false;
    searchFor(lamp);
    await vi.advanceTimersByTimeAsync(4 * INTERVAL);

    lamp.isServing = true;
    await vi.advanceTimersByTimeAsync(INTERVAL);

    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it('ends after its fifth attempt', async () => {
    lamp.isServing = false;
    searchFor(lamp);
    await vi.advanceTimersByTimeAsync(5 * INTERVAL);

    lamp.isServing = true;
    await vi.advanceTimersByTimeAsync(10 * INTERVAL);

    expect(home.routeTo(lamp)).toBe('cloud connected');
  });
});

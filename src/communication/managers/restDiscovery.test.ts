import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * If a newer lamp doesn't announce itself, the app controls it through the cloud, but can search for it at home. It
 * tries the address that the cloud reports. If the cloud reports none, it looks up the lamp's host name. A search makes
 * up to five attempts. Only one search runs at a time.
 */

/** How long a search waits before each of its attempts. */
const INTERVAL = 7_000;

let home: PretendHome;
let lamp: PretendDevice;
/** Accepts the lamp's token. The app can only recognise it by its address and its id. */
let stranger: PretendDevice;

beforeEach(async () => {
  home = new PretendHome();
  lamp = home.addUnannouncedDevice('kitchen-lamp');
  stranger = home.addStranger();
  await home.startAndConnect();
});

const searchFor = ({ id }: PretendDevice) =>
  void home.managers.localRest.runRestConnectionDiscoveryInterval(id, 'reason for the log');

/** Gives the stranger the lamp's host name, and the lamp the stranger's. */
function swapHostNames(): void {
  [stranger.hostName, lamp.hostName] = [lamp.hostName, stranger.hostName];
}

const refuseToReportAddresses = () => {
  home.cloud.emptyAnswer = { path: '/device/info/devices', status: 500 };
};

describe('the search for a lamp', () => {
  it('finds it by its host name after seven seconds if the cloud does not report its address', async () => {
    refuseToReportAddresses();
    searchFor(lamp);

    await vi.advanceTimersByTimeAsync(6_999);
    expect(home.receiverFor(lamp)).toBe('cloud');

    await vi.advanceTimersByTimeAsync(1);
    expect(home.receiverFor(lamp)).toBe('kitchen-lamp');
  });

  it('finds it by the address from the cloud, even if a stranger has taken its host name', async () => {
    home.cloud.knownAddress = lamp.address;
    swapHostNames();

    searchFor(lamp);
    await vi.advanceTimersByTimeAsync(INTERVAL);

    expect(home.receiverFor(lamp)).toBe('kitchen-lamp');
    expect(stranger.takeTokens()).toEqual([]);
  });

  // The app requests the id of each device that it finds. A stranger's device has another id than the lamp.
  it('goes on if it has found a stranger at the address from the cloud', async () => {
    home.cloud.knownAddress = stranger.address;
    searchFor(lamp);
    await vi.advanceTimersByTimeAsync(INTERVAL);
    expect(stranger.takeTokens()).toHaveLength(1); // in the request for its id
    expect(home.receiverFor(lamp)).toBe('cloud');

    home.cloud.knownAddress = lamp.address;
    await vi.advanceTimersByTimeAsync(INTERVAL);
    expect(home.receiverFor(lamp)).toBe('kitchen-lamp');
  });

  it('goes on if it has found a stranger by the lamp’s host name', async () => {
    refuseToReportAddresses();
    swapHostNames();
    searchFor(lamp);
    await vi.advanceTimersByTimeAsync(INTERVAL);
    expect(stranger.takeTokens()).toHaveLength(1); // in the request for its id
    expect(home.receiverFor(lamp)).toBe('cloud');

    swapHostNames();
    await vi.advanceTimersByTimeAsync(INTERVAL);
    expect(home.receiverFor(lamp)).toBe('kitchen-lamp');
  });

  it('is not ended by a search for a device that is already connected', async () => {
    const connectedLamp = home.addNewerDevice('connected-lamp');
    home.announce(connectedLamp);
    await vi.advanceTimersByTimeAsync(1_000);
    expect(home.receiverFor(connectedLamp)).toBe('connected-lamp');

    searchFor(lamp);
    searchFor(connectedLamp); // does nothing, because there is nothing to find
    await vi.advanceTimersByTimeAsync(INTERVAL);

    expect(home.receiverFor(lamp)).toBe('kitchen-lamp');
  });

  it('ends when the app begins to search for another device', async () => {
    const otherLamp = home.addUnannouncedDevice('other-lamp');

    searchFor(lamp);
    searchFor(otherLamp);
    await vi.advanceTimersByTimeAsync(INTERVAL);

    expect(home.receiverFor(lamp)).toBe('cloud');
    expect(home.receiverFor(otherLamp)).toBe('other-lamp');
  });

  it('can succeed in its fifth attempt', async () => {
    lamp.isServing = false;
    searchFor(lamp);
    await vi.advanceTimersByTimeAsync(4 * INTERVAL);

    lamp.isServing = true;
    await vi.advanceTimersByTimeAsync(INTERVAL);

    expect(home.receiverFor(lamp)).toBe('kitchen-lamp');
  });

  it('ends after its fifth attempt', async () => {
    lamp.isServing = false;
    searchFor(lamp);
    await vi.advanceTimersByTimeAsync(5 * INTERVAL);

    lamp.isServing = true;
    await vi.advanceTimersByTimeAsync(10 * INTERVAL);

    expect(home.receiverFor(lamp)).toBe('cloud');
  });
});

import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/** How often a search tries to find its device. */
const INTERVAL = 7_000;

let home: PretendHome;
let lamp: PretendDevice;

/** Adds a device that the app reaches only through the cloud until it searches for the device. */
function addUnannouncedDevice(name: string, fields?: Parameters<PretendHome['addNewerDevice']>[1]) {
  const device = home.addNewerDevice(name, fields);
  device.isAnnounced = false;
  return device;
}

const searchFor = (device: PretendDevice) =>
  home.managers.localRest.runRestConnectionDiscoveryInterval(device.id, 'test');

beforeEach(async () => {
  home = new PretendHome();
  lamp = addUnannouncedDevice('kitchen-lamp');
  home.start();
  await vi.advanceTimersByTimeAsync(1_000);
});
afterEach(() => home.stop());

describe('the search for a lamp', () => {
  it('finds it by its host name if the cloud does not report its address', async () => {
    home.cloud.refuse('/devices', 500);
    searchFor(lamp);

    await vi.advanceTimersByTimeAsync(INTERVAL - 1);
    expect(home.routeTo(lamp)).toBe('cloud connected');

    await vi.advanceTimersByTimeAsync(1);
    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it('sends no token to a stranger with the same host name if the cloud reports the address', async () => {
    const stranger = addUnannouncedDevice('stranger');
    stranger.hostName = lamp.hostName;
    lamp.hostName = 'unheard';

    searchFor(lamp);
    await vi.advanceTimersByTimeAsync(INTERVAL);

    expect(home.connectionTo(lamp)?.ipAddress).toBe(lamp.address);
    expect(stranger.receivedTokens).toEqual([]);
  });

  it('does not connect a stranger who answers at the address that the cloud reports', async () => {
    const stranger = addUnannouncedDevice('stranger', { accessToken: lamp.record.accessToken });
    stranger.address = lamp.address;
    lamp.address = '127.0.20.99';
    lamp.hostName = 'unheard';
    home.cloud.knownAddress = stranger.address;
    searchFor(lamp);

    await vi.advanceTimersByTimeAsync(INTERVAL);
    expect(home.routeTo(lamp)).toBe('cloud connected');

    home.cloud.knownAddress = lamp.address;
    await vi.advanceTimersByTimeAsync(INTERVAL);
    expect(home.connectionTo(lamp)).toMatchObject({ type: 'local', ipAddress: lamp.address });
  });

  it('goes on if a search for a device that is already connected at home is requested', async () => {
    const connectedLamp = home.addNewerDevice('connected-lamp');
    home.announce(connectedLamp);
    await vi.advanceTimersByTimeAsync(0);
    expect(home.routeTo(connectedLamp)).toBe('local connected');

    searchFor(lamp);
    await vi.advanceTimersByTimeAsync(5_000);
    searchFor(connectedLamp);
    await vi.advanceTimersByTimeAsync(2_000);

    expect(home.routeTo(lamp)).toBe('local connected');
  });

  it('is replaced by the search for another device', async () => {
    const otherLamp = addUnannouncedDevice('other-lamp');

    searchFor(lamp);
    await vi.advanceTimersByTimeAsync(5_000);
    searchFor(otherLamp);
    await vi.advanceTimersByTimeAsync(INTERVAL);

    expect(home.routeTo(lamp)).toBe('cloud connected');
    expect(home.routeTo(otherLamp)).toBe('local connected');
  });

  it('ends after five tries', async () => {
    lamp.isServing = false;
    searchFor(lamp);
    await vi.advanceTimersByTimeAsync(5 * INTERVAL);

    lamp.isServing = true;
    await vi.advanceTimersByTimeAsync(10 * INTERVAL);

    expect(home.routeTo(lamp)).toBe('cloud connected');
  });
});

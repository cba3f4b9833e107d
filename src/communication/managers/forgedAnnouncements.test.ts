import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

let home: PretendHome;
/** Is connected at home. */
let lamp: PretendDevice;
/** Another device in the network, which announces itself as the lamp and accepts the lamp's token. */
let stranger: PretendDevice;

beforeEach(async () => {
  home = new PretendHome();
  lamp = home.addNewerDevice('lamp');
  stranger = home.addNewerDevice('stranger', { accessToken: lamp.record.accessToken });
  stranger.isAnnounced = false;
  home.start();
  await vi.advanceTimersByTimeAsync(1_000);
  stranger.isAnnounced = true;
});
afterEach(() => home.stop());

const announceStrangerAsLamp = () => home.announce(stranger, lamp.id);
const connectedAddress = () => home.connectionTo(lamp)?.ipAddress;

/** Makes the app connect to the stranger, while the lamp has stalled and the cloud can't report its address. */
async function letStrangerIn() {
  lamp.isFrozen = true;
  void home.connectionTo(lamp)?.client?.ping();
  await vi.advanceTimersByTimeAsync(15_000);
  announceStrangerAsLamp();
  await vi.advanceTimersByTimeAsync(3_000);
  expect(connectedAddress()).toBe(stranger.address);
}

describe('a stranger who announces itself as a lamp', () => {
  it('is ignored while the lamp is connected', async () => {
    announceStrangerAsLamp();
    await vi.advanceTimersByTimeAsync(3_000);

    expect(connectedAddress()).toBe(lamp.address);
  });

  it('is replaced by the lamp if it connected while the lamp had no power', async () => {
    await vi.advanceTimersByTimeAsync(1_000); // until the cloud's last answer is no longer cached
    home.setPower(lamp, false);
    announceStrangerAsLamp();
    await vi.advanceTimersByTimeAsync(3_000);
    expect(connectedAddress()).toBe(stranger.address);

    home.setPower(lamp, true);
    await vi.advanceTimersByTimeAsync(3_000);
    expect(connectedAddress()).toBe(lamp.address);
  });

  it('is disconnected for good once the cloud reaches the lamp', async () => {
    home.cloud.isUp = false;
    await letStrangerIn();

    home.cloud.isUp = true;
    await vi.advanceTimersByTimeAsync(30_000);
    expect(home.routeTo(lamp)).toBe('cloud connected');

    stranger.receivedTokens.length = 0;
    announceStrangerAsLamp();
    await vi.advanceTimersByTimeAsync(30_000);
    expect(home.routeTo(lamp)).toBe('cloud connected');
    expect(stranger.receivedTokens).toEqual([]);
  });

  it('is checked with the cloud again and again, but not while the app is hidden', async () => {
    home.cloud.refuse('/devices', 500);
    const countChecks = () => home.cloud.requests.filter((request) => request.endsWith('/devices')).length;
    await letStrangerIn();

    Object.assign(document, { visibilityState: 'hidden' });
    const checksBefore = countChecks();
    await vi.advanceTimersByTimeAsync(60_000);
    expect(countChecks()).toBe(checksBefore);

    Object.assign(document, { visibilityState: 'visible' });
    await vi.advanceTimersByTimeAsync(15_000);
    expect(countChecks()).toBeGreaterThan(checksBefore);
  });

  it('is replaced by the lamp if it has taken the lamp’s old address and answers with its id', async () => {
    stranger.address = lamp.address;
    Object.defineProperty(stranger, 'id', { value: lamp.id });

    home.renumber(lamp);
    await vi.advanceTimersByTimeAsync(35_000);

    expect(connectedAddress()).toBe(lamp.address);
  });

  it('gets no token if the lamp is of the first generation, which never announces itself', async () => {
    const olderLamp = home.addDevice('older-lamp');
    await vi.advanceTimersByTimeAsync(3_000);

    home.announce(stranger, olderLamp.id);
    await vi.advanceTimersByTimeAsync(3_000);

    expect(stranger.receivedTokens).not.toContain(olderLamp.record.accessToken);
  });
});

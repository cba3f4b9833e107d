import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * Anyone on the Wi-Fi can announce themselves as a lamp, and would then receive the lamp's token. So the app prefers the
 * address that the cloud reports for the lamp, and only trusts an announcement while the cloud reports none.
 */

let home: PretendHome;
/** Serves requests, and is connected at home. */
let lamp: PretendDevice;
/** Accepts the lamp's token, so the app could take it for the lamp. */
let stranger: PretendDevice;

beforeEach(async () => {
  home = new PretendHome();
  lamp = home.addNewerDevice('lamp');
  stranger = home.addNewerDevice('stranger', { accessToken: lamp.record.accessToken });
  stranger.isAnnounced = false; // under its own name
  await home.startAndConnect();
  expect(home.linkedAddressOf(lamp)).toBe(lamp.address);
});
afterEach(() => home.stop());

describe('a stranger who announces itself as a lamp', () => {
  it('is ignored while the lamp is connected', async () => {
    await announceStrangerAsLamp();

    expect(home.linkedAddressOf(lamp)).toBe(lamp.address);
  });

  it('can take the place of a lamp without power, but only until the lamp is back', async () => {
    home.unplug(lamp); // now the cloud reports no address for it
    await announceStrangerAsLamp();
    expect(home.linkedAddressOf(lamp)).toBe(stranger.address);

    home.plugIn(lamp);
    await vi.advanceTimersByTimeAsync(3_000);
    expect(home.linkedAddressOf(lamp)).toBe(lamp.address);
  });

  it('gets no token if the lamp is of the first generation, which never announces itself', async () => {
    const olderLamp = home.addDevice('older-lamp');
    await vi.advanceTimersByTimeAsync(3_000);

    home.announceAs(stranger, olderLamp);
    await vi.advanceTimersByTimeAsync(3_000);

    expect(stranger.receivedTokens).not.toContain(olderLamp.record.accessToken);
  });
});

describe('a stranger who is connected in place of the lamp', () => {
  it('is disconnected once the cloud reaches the lamp', async () => {
    home.cloud.isUp = false;
    await replaceLampByStranger();

    home.cloud.isUp = true;
    await vi.advanceTimersByTimeAsync(30_000);

    expect(home.routeTo(lamp)).toBe('cloud connected');
  });

  it('can’t connect again after that', async () => {
    home.cloud.isUp = false;
    await replaceLampByStranger();
    home.cloud.isUp = true;
    await vi.advanceTimersByTimeAsync(30_000);
    stranger.receivedTokens.length = 0;

    await announceStrangerAsLamp();
    await vi.advanceTimersByTimeAsync(30_000);

    expect(home.routeTo(lamp)).toBe('cloud connected');
    expect(stranger.receivedTokens).toEqual([]);
  });

  it('makes the app ask the cloud for the lamp’s address every 15 seconds, but not while it is hidden', async () => {
    const ADDRESS_REQUEST = 'POST /device/info/devices';
    home.cloud.refuse('/devices', 500); // these requests fail, so the app has to repeat them
    await replaceLampByStranger();

    Object.assign(document, { visibilityState: 'hidden' });
    home.cloud.requests.length = 0;
    await vi.advanceTimersByTimeAsync(60_000);
    expect(home.cloud.requests).not.toContain(ADDRESS_REQUEST);

    Object.assign(document, { visibilityState: 'visible' });
    await vi.advanceTimersByTimeAsync(15_000);
    expect(home.cloud.requests).toContain(ADDRESS_REQUEST);
  });
});

it('a lamp is found at its new address even if a stranger has taken over the old one', async () => {
  const oldAddress = lamp.address;
  const newAddress = '127.0.21.1';
  home.giveNewAddress(lamp);
  expect(lamp.address).toBe(newAddress);
  stranger.address = oldAddress;
  stranger.reportedId = lamp.id; // it answers requests as if it were the lamp

  await vi.advanceTimersByTimeAsync(35_000); // until the app has noticed this, and has found the lamp

  expect(home.linkedAddressOf(lamp)).toBe(newAddress);
});

async function announceStrangerAsLamp(): Promise<void> {
  home.announceAs(stranger, lamp);
  await vi.advanceTimersByTimeAsync(3_000);
}

/** Only works while the cloud can't report the lamp's address. */
async function replaceLampByStranger(): Promise<void> {
  lamp.answersAtHome = false;
  home.startPing(lamp);
  await vi.advanceTimersByTimeAsync(15_000); // the ping fails after 10 seconds, and the app gives up the lamp's link

  await announceStrangerAsLamp();
  expect(home.linkedAddressOf(lamp)).toBe(stranger.address);
}

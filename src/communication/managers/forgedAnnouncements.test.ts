import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * A stranger on the Wi-Fi can announce their own device as the user's lamp. If the app connected to it, the stranger
 * would receive the token that controls the lamp. So the app prefers the address that the cloud reports for the lamp, and
 * only trusts an announcement while the cloud reports none.
 */

let home: PretendHome;
let lamp: PretendDevice;
let stranger: PretendDevice;

beforeEach(async () => {
  home = new PretendHome();
  lamp = home.addNewerDevice('lamp');
  stranger = home.addStranger();
  await home.startAndConnect();
  expect(home.linkedAddressOf(lamp)).toBe(lamp.address);
});
afterEach(() => home.stop());

/** Gives the app more than enough time to connect to a device that has just announced itself. */
const leaveTimeToConnect = () => vi.advanceTimersByTimeAsync(3_000);

async function announceStrangerAs(device: PretendDevice): Promise<void> {
  home.announceAs(stranger, device);
  await leaveTimeToConnect();
}

describe('a stranger who announces itself as a lamp', () => {
  it('is ignored while the lamp is connected', async () => {
    await announceStrangerAs(lamp);

    expect(home.linkedAddressOf(lamp)).toBe(lamp.address);
  });

  // The cloud reports no address for a lamp without power, so the app can't tell the stranger from the lamp.
  it('can take the place of a lamp without power only until the lamp is back', async () => {
    home.unplug(lamp);
    await announceStrangerAs(lamp);
    expect(home.linkedAddressOf(lamp)).toBe(stranger.address);

    home.plugIn(lamp);
    await leaveTimeToConnect();
    expect(home.linkedAddressOf(lamp)).toBe(lamp.address);
  });

  it('gets no token if the lamp is of the first generation, which never announces itself', async () => {
    const olderLamp = home.addDevice('older-lamp');
    await leaveTimeToConnect();

    await announceStrangerAs(olderLamp);

    expect(stranger.receivedTokens).not.toContain(olderLamp.record.accessToken);
  });
});

it('a lamp is found at its new address even if a stranger has taken over the old one', async () => {
  const oldAddress = lamp.address;
  home.giveNewAddress(lamp);
  expect(lamp.address).not.toBe(oldAddress);
  stranger.address = oldAddress;
  stranger.reportedId = lamp.id; // it answers requests as if it were the lamp

  const TWO_ADDRESS_CHECKS = 30_000; // the app checks the addresses at home every 15 seconds
  await vi.advanceTimersByTimeAsync(TWO_ADDRESS_CHECKS);

  expect(home.linkedAddressOf(lamp)).toBe(lamp.address);
});

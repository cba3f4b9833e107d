import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { startHomeWithStranger } from './testing/startHomeWithStranger';

/*
 * Anyone on the Wi-Fi can announce themselves as a lamp, and would then receive the lamp's token. So the app prefers the
 * address that the cloud reports for the lamp, and only trusts an announcement while the cloud reports none.
 */

let situation: Awaited<ReturnType<typeof startHomeWithStranger>>;
beforeEach(async () => {
  situation = await startHomeWithStranger();
});
afterEach(() => situation.home.stop());

/** Gives the app more than enough time to connect to a device that has just announced itself. */
const leaveTimeToConnect = () => vi.advanceTimersByTimeAsync(3_000);

describe('a stranger who announces itself as a lamp', () => {
  it('is ignored while the lamp is connected', async () => {
    const { home, lamp, announceStrangerAsLamp } = situation;

    await announceStrangerAsLamp();

    expect(home.linkedAddressOf(lamp)).toBe(lamp.address);
  });

  // The cloud reports no address for a lamp without power, so the app can't tell the stranger from the lamp.
  it('can take the place of a lamp without power only until the lamp is back', async () => {
    const { home, lamp, stranger, announceStrangerAsLamp } = situation;
    home.unplug(lamp);
    await announceStrangerAsLamp();
    expect(home.linkedAddressOf(lamp)).toBe(stranger.address);

    home.plugIn(lamp);
    await leaveTimeToConnect();
    expect(home.linkedAddressOf(lamp)).toBe(lamp.address);
  });

  it('gets no token if the lamp is of the first generation, which never announces itself', async () => {
    const { home, stranger } = situation;
    const olderLamp = home.addDevice('older-lamp');
    await leaveTimeToConnect();

    home.announceAs(stranger, olderLamp);
    await leaveTimeToConnect();

    expect(stranger.receivedTokens).not.toContain(olderLamp.record.accessToken);
  });
});

it('a lamp is found at its new address even if a stranger has taken over the old one', async () => {
  const { home, lamp, stranger } = situation;
  const oldAddress = lamp.address;
  home.giveNewAddress(lamp);
  expect(lamp.address).not.toBe(oldAddress);
  stranger.address = oldAddress;
  stranger.reportedId = lamp.id; // it answers requests as if it were the lamp

  await vi.advanceTimersByTimeAsync(35_000); // until the app has noticed this, and has found the lamp

  expect(home.linkedAddressOf(lamp)).toBe(lamp.address);
});

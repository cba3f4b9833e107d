import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * A stranger on the Wi-Fi can announce their own device as the user's lamp. If the app connected to it, the stranger
 * would receive the token that controls the lamp. So the app prefers the address that the cloud reports for the lamp, and
 * only trusts an announcement while the cloud reports none.
 */

/** The app checks the addresses of its lamps every 15 seconds. */
const TWO_ADDRESS_CHECKS = 30_000;

let home: PretendHome;
let lamp: PretendDevice;
let stranger: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addNewerDevice('lamp');
  stranger = home.addStranger();
});

/** Gives the app more than enough time to connect to a device that has just announced itself. */
const leaveTimeToConnect = () => vi.advanceTimersByTimeAsync(3_000);

async function announceStrangerAs(device: PretendDevice): Promise<void> {
  home.announceAs(stranger, device);
  await leaveTimeToConnect();
}

describe('if a lamp is connected at home,', () => {
  beforeEach(async () => {
    await home.startAndConnect();
    expect(home.receiverFor(lamp)).toBe('lamp');
  });

  it('a stranger who announces itself as the lamp is ignored', async () => {
    await announceStrangerAs(lamp);

    expect(home.receiverFor(lamp)).toBe('lamp');
  });

  // The cloud reports no address for a lamp without power, so the app can't tell the stranger from the lamp.
  it('a stranger can take its place after a power cut, but only until the lamp is back', async () => {
    home.unplug(lamp);
    await announceStrangerAs(lamp);
    expect(home.receiverFor(lamp)).toBe('stranger');

    home.plugIn(lamp);
    await leaveTimeToConnect();
    expect(home.receiverFor(lamp)).toBe('lamp');
  });

  it('it is found at its new address even if a stranger has taken over the old one', async () => {
    const oldAddress = lamp.address;
    home.giveNewAddress(lamp);
    expect(lamp.address).not.toBe(oldAddress);
    stranger.address = oldAddress;
    stranger.reportedId = lamp.id; // it answers requests as if it were the lamp

    await vi.advanceTimersByTimeAsync(TWO_ADDRESS_CHECKS);

    expect(home.receiverFor(lamp)).toBe('lamp');
  });
});

it('a stranger gets no token of a first-generation lamp, which never announces itself', async () => {
  const olderLamp = home.addDevice('older-lamp');
  await home.startAndConnect();

  await announceStrangerAs(olderLamp);

  expect(stranger.takeTokens()).not.toContain(olderLamp.record.accessToken);
});

it('a stranger who takes a lamp’s place while the cloud is down loses it afterwards', async () => {
  lamp.answersAtHome = false; // only the cloud reaches it
  home.cloud.isUp = false;
  await home.startAndConnect();
  await announceStrangerAs(lamp);
  expect(home.receiverFor(lamp)).toBe('stranger');

  home.cloud.isUp = true;
  await vi.advanceTimersByTimeAsync(TWO_ADDRESS_CHECKS);
  expect(home.receiverFor(lamp)).toBe('cloud');

  stranger.takeTokens();
  await announceStrangerAs(lamp); // is ignored now
  await vi.advanceTimersByTimeAsync(TWO_ADDRESS_CHECKS);
  expect(home.receiverFor(lamp)).toBe('cloud');
  expect(stranger.takeTokens()).toEqual([]); // each request contains a token
});

// The app can't recognise a stranger until the cloud has reported the lamp's address.
describe('while a stranger may be connected, the app requests the lamp’s address', () => {
  beforeEach(async () => {
    lamp.answersAtHome = false; // only the cloud reaches it
    home.cloud.emptyAnswer = { path: '/device/info/devices', status: 500 }; // so the app can't read the address
    await home.startAndConnect();
    await announceStrangerAs(lamp);
    expect(home.receiverFor(lamp)).toBe('stranger');
  });

  /** Returns how often the app requests the address within the next seconds. */
  async function countAddressRequests({ seconds }: { seconds: number }): Promise<number> {
    home.cloud.takeRequests();
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    return home.cloud.takeRequests().filter((request) => request === 'POST /device/info/devices').length;
  }

  it('every 15 seconds', async () => {
    expect(await countAddressRequests({ seconds: 60 })).toBe(4);
  });

  it('only while the app is visible', async () => {
    Object.assign(document, { visibilityState: 'hidden' });
    expect(await countAddressRequests({ seconds: 60 })).toBe(0);

    Object.assign(document, { visibilityState: 'visible' });
    expect(await countAddressRequests({ seconds: 15 })).toBe(1);
  });
});

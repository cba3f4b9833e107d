import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { PretendDevice } from './testing/PretendDevice';
import type { PretendHome } from './testing/PretendHome';
import { startHomeWithStranger } from './testing/startHomeWithStranger';

/*
 * While the cloud can't report a lamp's address, the app can't tell the lamp from a stranger on the Wi-Fi who announces
 * itself as the lamp, and connects to either. So the app requests the address from the cloud every 15 seconds, until it
 * can check the connection.
 */

let home: PretendHome;
let lamp: PretendDevice;
let stranger: PretendDevice;
let announceStrangerAsLamp: () => Promise<void>;
beforeEach(async () => {
  ({ home, lamp, stranger, announceStrangerAsLamp } = await startHomeWithStranger());
});
afterEach(() => home.stop());

async function connectStrangerInPlaceOfLamp(): Promise<void> {
  // The app gives up its link to a silent lamp when a ping has had no answer for 10 seconds.
  lamp.answersAtHome = false;
  home.startPing(lamp);
  await vi.advanceTimersByTimeAsync(10_000);

  await announceStrangerAsLamp();
  expect(home.linkedAddressOf(lamp)).toBe(stranger.address);
}

describe('a stranger who was connected in place of a lamp while the cloud was down', () => {
  const untilAppRequestsAddress = () => vi.advanceTimersByTimeAsync(30_000); // enough for two requests

  beforeEach(async () => {
    home.cloud.isUp = false;
    await connectStrangerInPlaceOfLamp();

    home.cloud.isUp = true;
    await untilAppRequestsAddress();
  });

  it('is disconnected when the cloud is back', () => {
    expect(home.linkedAddressOf(lamp)).toBeUndefined(); // no link at home is left, not even the stranger's
    expect(home.routeTo(lamp)).toBe('cloud connected');
  });

  it('can’t connect again when the cloud is back', async () => {
    stranger.receivedTokens.length = 0; // the lamp's token, with which anyone can control the lamp

    await announceStrangerAsLamp();
    await untilAppRequestsAddress();

    expect(home.routeTo(lamp)).toBe('cloud connected');
    expect(stranger.receivedTokens).toEqual([]);
  });
});

describe('while a stranger is connected and the cloud refuses to report the lamp’s address,', () => {
  const ADDRESS_REQUEST = 'POST /device/info/devices';

  beforeEach(async () => {
    home.cloud.refuse('/device/info/devices', 500);
    await connectStrangerInPlaceOfLamp();
    home.cloud.requests.length = 0;
  });

  it('the app requests the address every 15 seconds', async () => {
    await vi.advanceTimersByTimeAsync(60_000);

    const addressRequests = home.cloud.requests.filter((request) => request === ADDRESS_REQUEST);
    expect(addressRequests).toHaveLength(4);
  });

  it('a hidden app does not request the address until the user opens the app', async () => {
    Object.assign(document, { visibilityState: 'hidden' });
    await vi.advanceTimersByTimeAsync(60_000);
    expect(home.cloud.requests).not.toContain(ADDRESS_REQUEST);

    Object.assign(document, { visibilityState: 'visible' });
    await vi.advanceTimersByTimeAsync(15_000);
    expect(home.cloud.requests).toContain(ADDRESS_REQUEST);
  });
});

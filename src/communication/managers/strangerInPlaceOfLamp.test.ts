import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { PretendDevice } from './testing/PretendDevice';
import { PretendHome } from './testing/PretendHome';

/*
 * A stranger on the Wi-Fi can announce itself as the user's lamp. The app recognises it by its address, which differs
 * from the lamp's address in the cloud. While the cloud can't report the lamp's address, the app connects to the stranger.
 */

let home: PretendHome;
let lamp: PretendDevice;
let stranger: PretendDevice;

beforeEach(() => {
  home = new PretendHome();
  lamp = home.addNewerDevice('lamp');
  lamp.answersAtHome = false; // only the cloud and the stranger answer
  stranger = home.addSilentStranger({ withTokenOf: lamp });
});
afterEach(() => home.stop());

async function announceStrangerAsLamp(): Promise<void> {
  home.announceAs(stranger, lamp);
  await vi.advanceTimersByTimeAsync(3_000);
}

async function startAndConnectStranger(): Promise<void> {
  await home.startAndConnect();
  await announceStrangerAsLamp();
  expect(home.linkedAddressOf(lamp)).toBe(stranger.address);
}

describe('a stranger who was connected while the cloud was down', () => {
  beforeEach(async () => {
    home.cloud.isUp = false;
    await startAndConnectStranger();

    home.cloud.isUp = true;
    await vi.advanceTimersByTimeAsync(30_000);
  });

  it('is disconnected when the cloud is back', () => {
    expect(home.linkedAddressOf(lamp)).toBeUndefined();
    expect(home.routeTo(lamp)).toBe('cloud connected');
  });

  it('receives no further request when it announces itself again', async () => {
    const requestCount = stranger.receivedTokens.length;

    await announceStrangerAsLamp();
    await vi.advanceTimersByTimeAsync(30_000);

    expect(home.routeTo(lamp)).toBe('cloud connected');
    expect(stranger.receivedTokens).toHaveLength(requestCount);
  });
});

describe('while a stranger is connected and the cloud refuses to report the lamp’s address,', () => {
  const ADDRESS_REQUEST = 'POST /device/info/devices';

  beforeEach(async () => {
    home.cloud.refuse('/device/info/devices', 500);
    await startAndConnectStranger();
    home.cloud.requests.length = 0;
  });

  it('the app requests the address every 15 seconds', async () => {
    await vi.advanceTimersByTimeAsync(60_000);

    const addressRequests = home.cloud.requests.filter((request) => request === ADDRESS_REQUEST);
    expect(addressRequests).toHaveLength(4);
  });

  it('a hidden app does not request the address until it is opened', async () => {
    Object.assign(document, { visibilityState: 'hidden' });
    await vi.advanceTimersByTimeAsync(60_000);
    expect(home.cloud.requests).not.toContain(ADDRESS_REQUEST);

    Object.assign(document, { visibilityState: 'visible' });
    await vi.advanceTimersByTimeAsync(15_000);
    expect(home.cloud.requests).toContain(ADDRESS_REQUEST);
  });
});

import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { devicesSlice } from '#/devices/devicesSlice';
import { connectClaimedLamp } from './testing/connectClaimedLamp';

beforeEach(() => {
  vi.useFakeTimers();
  createTestStore([accountSlice, devicesSlice]);
});
afterEach(() => vi.useRealTimers());

// Any device can claim to be the user's lamp. Only the lamp can encrypt its messages with the right key.
describe('a device that claims to be the user’s lamp', () => {
  it('is ignored while it sends only unencrypted messages', async () => {
    const device = connectClaimedLamp();

    await device.sendUnencrypted({ type: 'status', status: 'off' });

    expect(device.shownStates()).toEqual([]);
    expect(device.timesAccepted()).toBe(0);
  });

  it('is accepted after an encrypted message, and may then send unencrypted ones', async () => {
    const device = connectClaimedLamp();

    await device.sendEncrypted({ type: 'status', status: 'on' });
    await device.sendUnencrypted({ type: 'status', status: 'off' });

    expect(device.shownStates()).toEqual([
      { type: 'status', status: 'on' },
      { type: 'status', status: 'off' },
    ]);
    expect(device.timesAccepted()).toBe(1);
  });

  // If the app decrypts a message with the wrong key, it gets random characters, which may be a number by chance.
  it('is not accepted if the app decrypts its message to a number', async () => {
    const device = connectClaimedLamp();

    await device.sendEncrypted(12);

    expect(device.timesAccepted()).toBe(0);
  });

  it('is disconnected once if it sends two messages that are encrypted with a wrong key', async () => {
    const device = connectClaimedLamp({ hasWrongKey: true });

    await device.sendEncrypted({ type: 'status', status: 'on' }, { type: 'status', status: 'off' });

    expect(device.disconnectReasons()).toEqual(['ENCRYPTION_FAIL']);
    expect(device.isConnected()).toBe(false);
    expect(device.shownStates()).toEqual([]);
  });
});

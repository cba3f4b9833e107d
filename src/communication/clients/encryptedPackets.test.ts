import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { devicesSlice } from '#/devices/devicesSlice';
import { envelope } from '../framing/packet';
import { DisconnectReason } from './disconnectReason';
import { connectOverTcp, lamp } from './testing/connectOverTcp';

/*
 * The first message that the app can decrypt proves that the device has the right key. Before that, the app ignores
 * everything that the device sends. Here, `sendFromDevice` encrypts messages with the lamp's key.
 */

beforeEach(() => {
  vi.useFakeTimers();
  createTestStore([accountSlice, devicesSlice]);
});
afterEach(() => vi.useRealTimers());

describe('a device that has not proved its key', () => {
  const unencryptedOff = envelope(JSON.stringify({ type: 'status', status: 'off' }));

  it('can’t change the state with unencrypted messages', async () => {
    const onAuthenticated = vi.fn();
    const { socket, shownStates } = connectOverTcp(lamp, { onAuthenticated });

    socket.receive(unencryptedOff);
    await vi.advanceTimersByTimeAsync(0);

    expect(shownStates()).toEqual([]);
    expect(onAuthenticated).not.toHaveBeenCalled();
  });

  it('doesn’t prove its key if its message turns out to be only a number', async () => {
    const onAuthenticated = vi.fn();
    const { sendFromDevice } = connectOverTcp(lamp, { onAuthenticated });

    const number = 12 as never; // with a wrong key, data can become a number by chance
    await sendFromDevice(number);

    expect(onAuthenticated).not.toHaveBeenCalled();
  });

  it('proves its key with an encrypted message, and may then send unencrypted ones', async () => {
    const onAuthenticated = vi.fn();
    const { socket, sendFromDevice, shownStates } = connectOverTcp(lamp, { onAuthenticated });

    await sendFromDevice({ type: 'status', status: 'on' });
    socket.receive(unencryptedOff);
    await vi.advanceTimersByTimeAsync(0);

    expect(shownStates()).toMatchObject([{ status: 'on' }, { status: 'off' }]);
    expect(onAuthenticated).toHaveBeenCalledTimes(1);
  });

  it('loses its link if its key differs from the one in the app’s record', async () => {
    const recordWithOtherKey = { ...lamp, aesKey: 'ff'.repeat(16) };
    const { sendFromDevice, socket, disconnectReasons, shownStates } = connectOverTcp(recordWithOtherKey);

    await sendFromDevice({ type: 'status', status: 'on' }, { type: 'status', status: 'off' });

    expect(disconnectReasons()).toEqual([DisconnectReason.ENCRYPTION_FAIL]); // once, not for each message
    expect(socket.isClosed).toBe(true);
    expect(shownStates()).toEqual([]);
  });
});

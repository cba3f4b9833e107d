/*
 * Checks when a link over TCP accepts a device as the user's lamp. Each test connects a client,
 * feeds it packets as the device would send them, and then looks at the states shown, the calls of
 * `onAuthenticated` or the reasons for disconnecting. Timers are faked, so time moves only when a
 * test advances it.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { envelope } from '../framing/packet';
import type { DeviceMessage } from '../messages/deviceMessage';
import { connectOverTcp, lamp } from './testing/connectOverTcp';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

// Any device can claim to be the user's lamp. Only the lamp can encrypt its messages with the right key.
describe('a device that claims to be the user’s lamp', () => {
  const unencryptedOff = envelope('{"type":"status","status":"off"}');

  it('is ignored while it sends only unencrypted messages', async () => {
    const onAuthenticated = vi.fn();
    const { socket, shownStates } = connectOverTcp(lamp, { onAuthenticated });

    socket.receive(unencryptedOff);
    // Advancing by zero still lets waiting promise callbacks run. Without this, the checks below
    // could pass merely because the packet hadn't been processed yet.
    await vi.advanceTimersByTimeAsync(0);

    expect(shownStates()).toEqual([]);
    expect(onAuthenticated).not.toHaveBeenCalled();
  });

  it('is accepted after an encrypted message, and may then send unencrypted ones', async () => {
    const onAuthenticated = vi.fn();
    const { socket, sendFromDevice, shownStates } = connectOverTcp(lamp, { onAuthenticated });

    await sendFromDevice({ type: 'status', status: 'on' });
    socket.receive(unencryptedOff);
    await vi.advanceTimersByTimeAsync(0);

    expect(shownStates()).toEqual([
      { type: 'status', status: 'on' },
      { type: 'status', status: 'off' },
    ]);
    expect(onAuthenticated).toHaveBeenCalledOnce();
  });

  // If the app decrypts a message with the wrong key, it gets random characters, which may be a number by chance.
  it('is not accepted if the app decrypts its message to a number', async () => {
    const onAuthenticated = vi.fn();
    const { sendFromDevice } = connectOverTcp(lamp, { onAuthenticated });

    // 12 is valid JSON but not a message object, so the cast is needed to get it past the type
    // check.
    await sendFromDevice(12 as unknown as DeviceMessage);

    expect(onAuthenticated).not.toHaveBeenCalled();
  });

  it('is disconnected once if it sends two messages that are encrypted with a wrong key', async () => {
    // The spread makes a copy, so the other tests keep the lamp's own key.
    const lampWithOtherKey = { ...lamp, aesKey: 'ff'.repeat(16) };
    const { socket, sendFromDevice, shownStates, disconnectReasons } = connectOverTcp(lampWithOtherKey);

    // Both messages go out in one call, so the second one must not report another disconnect.
    await sendFromDevice({ type: 'status', status: 'on' }, { type: 'status', status: 'off' });

    expect(disconnectReasons()).toEqual(['ENCRYPTION_FAIL']);
    expect(socket.isClosed).toBe(true);
    expect(shownStates()).toEqual([]);
  });
});

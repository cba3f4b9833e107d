import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { devicesSlice } from '#/devices/devicesSlice';
import { envelope } from '../framing/packet';
import { DisconnectReason } from './disconnectReason';
import { connectOverTcp, lamp } from './testing/connectOverTcp';
import { conversation } from './testing/recordedConversation';

/*
 * The first message that the app can decrypt proves that the device has the right key. Before that, the app ignores
 * everything that the device sends. Here, `sendFromDevice` encrypts messages with the lamp's key, and `socket.receive`
 * delivers bytes as they are.
 */

beforeEach(() => {
  vi.useFakeTimers();
  createTestStore([accountSlice, devicesSlice]);
});
afterEach(() => vi.useRealTimers());

describe('a recorded conversation between a phone and a lamp', () => {
  it('contains exactly the bytes that the app sends for the same messages', async () => {
    const { client, socket } = connectOverTcp(lamp);

    for (const { sentAt, message, packet: recordedPacket } of conversation.fromPhone) {
      vi.setSystemTime(sentAt); // each packet contains the time
      await client.send(message);
      expect(socket.written.at(-1)).toEqual(recordedPacket);
    }

    expect(socket.written).toHaveLength(conversation.fromPhone.length);
  });

  it('can be read wherever the lamp’s data is split in two', async () => {
    const stream = conversation.fromLamp;
    for (let splitAt = 0; splitAt < stream.length; splitAt++) {
      const { client, socket, shownStates } = connectOverTcp(lamp, {
        receivedBytes: stream.subarray(0, splitAt), // arrives together with the end of the handshake
      });
      const onError = vi.fn();
      client.onError(onError);

      socket.receive(stream.subarray(splitAt));
      await vi.advanceTimersByTimeAsync(0);

      // In the recording, the lamp sends two states, and later an error because it can't store a routine.
      expect(shownStates(), `split at ${splitAt}`).toEqual([
        { type: 'status', status: 'off', brightness: { percentage: 50 }, mode: 'cct', temperature: 2700 },
        { type: 'status', status: 'on' },
      ]);
      expect(onError.mock.calls).toEqual([['Küche: No routine slots left']]); // the two bytes of "ü" can be split too
    }
  });
});

describe('a device that has not proved its key', () => {
  // The status can be any text. Here it says how the message was sent.
  const unencrypted = envelope(JSON.stringify({ type: 'status', status: 'unencrypted' }));

  it('can’t change the state with unencrypted messages', async () => {
    const onAuthenticated = vi.fn();
    const { socket, shownStates } = connectOverTcp(lamp, { onAuthenticated });

    socket.receive(unencrypted);
    await vi.advanceTimersByTimeAsync(0);

    expect(shownStates()).toEqual([]);
    expect(onAuthenticated).not.toHaveBeenCalled();
  });

  // Decryption with a wrong key can result in a number by chance.
  it('doesn’t prove its key with a number', async () => {
    const onAuthenticated = vi.fn();
    const { sendFromDevice } = connectOverTcp(lamp, { onAuthenticated });

    await sendFromDevice(12 as never); // no valid message, so TypeScript would reject it

    expect(onAuthenticated).not.toHaveBeenCalled();
  });

  it('proves its key with an encrypted message, and may then send unencrypted ones', async () => {
    const onAuthenticated = vi.fn();
    const { socket, sendFromDevice, shownStates } = connectOverTcp(lamp, { onAuthenticated });

    await sendFromDevice({ type: 'status', status: 'encrypted' });
    socket.receive(unencrypted);
    await vi.advanceTimersByTimeAsync(0);

    expect(shownStates()).toMatchObject([{ status: 'encrypted' }, { status: 'unencrypted' }]);
    expect(onAuthenticated).toHaveBeenCalledTimes(1);
  });

  it('loses its link if its key differs from the one in the app’s record', async () => {
    const recordWithOtherKey = { ...lamp, aesKey: 'ff'.repeat(16) };
    const { sendFromDevice, socket, disconnectReasons, shownStates } = connectOverTcp(recordWithOtherKey);

    // The first message ends the link, and the second one must not end it again.
    await sendFromDevice({ type: 'status', status: 'on' }, { type: 'status', status: 'off' });

    expect(disconnectReasons()).toEqual([DisconnectReason.ENCRYPTION_FAIL]);
    expect(socket.isClosed).toBe(true);
    expect(shownStates()).toEqual([]);
  });
});

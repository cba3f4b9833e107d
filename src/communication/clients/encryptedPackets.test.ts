import { randomBytes, randomInt } from 'node:crypto';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { devicesSlice } from '#/devices/devicesSlice';
import { envelope, PacketType } from '../framing/packet';
import { DisconnectReason } from './disconnectReason';
import { connectOverTcp, lamp } from './testing/connectOverTcp';
import { conversation } from './testing/recordedConversation';

beforeEach(() => {
  vi.useFakeTimers();
  createTestStore([accountSlice, devicesSlice]);
});
afterEach(() => vi.useRealTimers());

describe('a recorded conversation', () => {
  it('results in the same bytes when the app sends its messages', async () => {
    const { client, socket } = connectOverTcp(lamp);

    for (const { sentAt, message, packet } of conversation.fromPhone) {
      vi.setSystemTime(sentAt);
      await client.send(message);
      expect(socket.written.at(-1)).toEqual(packet);
    }

    expect(socket.written).toHaveLength(conversation.fromPhone.length);
  });

  it('can be read wherever the stream is split', async () => {
    const stream = conversation.fromLamp;
    for (let splitAt = 0; splitAt < stream.length; splitAt++) {
      const { client, socket, shownStates } = connectOverTcp(lamp, {
        receivedBytes: stream.subarray(0, splitAt),
      });
      const onError = vi.fn();
      client.onError(onError);

      socket.receive(stream.subarray(splitAt));
      await vi.advanceTimersByTimeAsync(0);

      expect(shownStates()).toEqual([
        { type: 'status', status: 'off', brightness: { percentage: 50 }, mode: 'cct', temperature: 2700 },
        { type: 'status', status: 'on' },
      ]);
      expect(onError.mock.calls).toEqual([['Küche: No routine slots left']]);
    }
  });
});

describe('a device that has not proved its identity', () => {
  const unencrypted = envelope(JSON.stringify({ type: 'status', status: 'unencrypted' }));

  it('can’t change the state with unencrypted messages', async () => {
    const onAuthenticated = vi.fn();
    const { socket, shownStates } = connectOverTcp(lamp, { onAuthenticated });

    socket.receive(unencrypted);
    await vi.advanceTimersByTimeAsync(0);

    expect(shownStates()).toEqual([]);
    expect(onAuthenticated).not.toHaveBeenCalled();
  });

  it('doesn’t prove it with a number, which decryption with a wrong key can result in', async () => {
    const onAuthenticated = vi.fn();
    const { sendFromDevice } = connectOverTcp(lamp, { onAuthenticated });

    await sendFromDevice(12 as never);

    expect(onAuthenticated).not.toHaveBeenCalled();
  });

  it('proves it once, with an encrypted message, and may then send unencrypted ones', async () => {
    const onAuthenticated = vi.fn();
    const { socket, sendFromDevice, shownStates } = connectOverTcp(lamp, { onAuthenticated });

    await sendFromDevice({ type: 'status', status: 'encrypted' });
    socket.receive(unencrypted);
    await vi.advanceTimersByTimeAsync(0);

    expect(shownStates()).toMatchObject([{ status: 'encrypted' }, { status: 'unencrypted' }]);
    expect(onAuthenticated).toHaveBeenCalledTimes(1);
  });

  it('loses its link if its messages are encrypted with another key', async () => {
    const otherKey = 'ff'.repeat(16);
    const { sendFromDevice, socket, disconnectReasons, shownStates } = connectOverTcp({
      ...lamp,
      aesKey: otherKey,
    });

    await sendFromDevice({ type: 'status', status: 'on' }, { type: 'status', status: 'off' });

    expect(disconnectReasons()).toEqual([DisconnectReason.ENCRYPTION_FAIL]);
    expect(socket.isClosed).toBe(true);
    expect(shownStates()).toEqual([]);
  });
});

describe('invalid data', () => {
  it.each([
    ['incomplete JSON', envelope('{"type":')],
    ['null', envelope('null')],
    ['a list', envelope('[1]')],
    ['the text of a socket error', envelope('"Socket is closed')],
    ['an empty packet', envelope('')],
    ['a packet type that the app doesn’t use', envelope(new Uint8Array(3), PacketType.PING)],
    ['an unknown packet type', envelope(new Uint8Array(3), 200 as PacketType)],
  ])('such as %s is skipped', async (_, packet) => {
    const { socket, sendFromDevice, disconnectReasons, shownStates } = connectOverTcp(lamp);
    await sendFromDevice({ type: 'status', status: 'off' });

    socket.receive(packet);
    await sendFromDevice({ type: 'status', status: 'on' });

    expect(disconnectReasons()).toEqual([]);
    expect(shownStates()).toMatchObject([{ status: 'off' }, { status: 'on' }]);
  });

  it('never leaves a link that neither works nor is closed', async () => {
    const onRejection = vi.fn();
    process.on('unhandledRejection', onRejection);

    for (let round = 0; round < 300; round++) {
      const { socket, disconnectReasons } = connectOverTcp(lamp);
      const stream =
        round % 3 === 0 ? randomBytes(randomInt(1, 2000)) : damage(conversation.fromLamp, round % 4);
      receiveInChunks(socket, stream);
      await vi.advanceTimersByTimeAsync(0);

      // The link still works, or it was closed once because of a packet that can't be decrypted.
      const expectedReasons = socket.isClosed ? [DisconnectReason.ENCRYPTION_FAIL] : [];
      expect(disconnectReasons(), stream.toString('hex')).toEqual(expectedReasons);
    }

    process.off('unhandledRejection', onRejection);
    expect(onRejection).not.toHaveBeenCalled();
  });
});

/** Returns a copy of the data in which some random bytes have changed. */
function damage(data: Buffer, changes: number): Buffer {
  const damaged = Buffer.from(data);
  for (let change = 0; change < changes; change++) damaged[randomInt(data.length)] = randomInt(256);
  return damaged;
}

function receiveInChunks(socket: ReturnType<typeof connectOverTcp>['socket'], stream: Buffer): void {
  for (let start = 0; start < stream.length; ) {
    const end = start + randomInt(1, 200);
    socket.receive(stream.subarray(start, end));
    start = end;
  }
}

import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { devicesSlice } from '#/devices/devicesSlice';
import { envelope, PacketType } from '../framing/packet';
import { createRandom } from '../managers/testing/createRandom';
import type { DeviceMessage } from '../messages/deviceMessage';
import { DisconnectReason } from './disconnectReason';
import { connectOverTcp, lamp } from './testing/connectOverTcp';
import { conversation } from './testing/recordedConversation';

/*
 * The first message that the app can decrypt proves that the device has the right key. Until then, nothing that arrives
 * counts. In the tests, `sendFromDevice` encrypts a message with the lamp's key, and `socket.receive` takes any bytes.
 */

beforeEach(() => {
  vi.useFakeTimers();
  createTestStore([accountSlice, devicesSlice]);
});
afterEach(() => vi.useRealTimers());

describe('a recorded conversation between a phone and a lamp', () => {
  it('results in the same bytes when the app sends the phone’s messages', async () => {
    const { client, socket } = connectOverTcp(lamp);

    for (const { sentAt, message, packet } of conversation.fromPhone) {
      vi.setSystemTime(sentAt);
      await client.send(message);
      expect(socket.written.at(-1)).toEqual(packet);
    }

    expect(socket.written).toHaveLength(conversation.fromPhone.length);
  });

  it('can be read wherever the lamp’s data is split in two', async () => {
    const stream = conversation.fromLamp;
    for (let splitAt = 0; splitAt < stream.length; splitAt++) {
      const { client, socket, shownStates } = connectOverTcp(lamp, {
        receivedBytes: stream.subarray(0, splitAt),
      });
      const onError = vi.fn();
      client.onError(onError);

      socket.receive(stream.subarray(splitAt));
      await vi.advanceTimersByTimeAsync(0);

      // These are the lamp's messages in the recording. The "ü" takes two bytes, which can also be split.
      expect(shownStates()).toEqual([
        { type: 'status', status: 'off', brightness: { percentage: 50 }, mode: 'cct', temperature: 2700 },
        { type: 'status', status: 'on' },
      ]);
      expect(onError.mock.calls).toEqual([['Küche: No routine slots left']]);
    }
  });
});

describe('a device that has not proved its key', () => {
  const unencrypted = envelope(JSON.stringify({ type: 'status', status: 'unencrypted' }));

  it('can’t change the state with unencrypted messages', async () => {
    const onAuthenticated = vi.fn();
    const { socket, shownStates } = connectOverTcp(lamp, { onAuthenticated });

    socket.receive(unencrypted);
    await vi.advanceTimersByTimeAsync(0);

    expect(shownStates()).toEqual([]);
    expect(onAuthenticated).not.toHaveBeenCalled();
  });

  it('doesn’t prove its key with a number, which decryption with a wrong key can result in', async () => {
    const onAuthenticated = vi.fn();
    const { sendFromDevice } = connectOverTcp(lamp, { onAuthenticated });
    const validJsonButNoMessage = 12 as unknown as DeviceMessage;

    await sendFromDevice(validJsonButNoMessage);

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
    ['a text that doesn’t end', envelope('"Socket is closed')], // the app must not take it for an error of the socket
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
});

describe('random data causes no errors except for a failed decryption,', () => {
  const onRejection = vi.fn();
  beforeEach(() => {
    onRejection.mockClear();
    process.on('unhandledRejection', onRejection);
  });
  afterEach(() => void process.off('unhandledRejection', onRejection));

  it.each<[string, (random: () => number) => Uint8Array]>([
    ['even if all bytes are random', createRandomBytes],
    ['even if it is a conversation with up to three damaged bytes', damageConversation],
  ])('%s', async (_, createStream) => {
    for (let seed = 1; seed <= 150; seed++) {
      const random = createRandom(1_000_000 * seed); // with small seeds, the first number is always close to 0
      const { socket, disconnectReasons } = connectOverTcp(lamp);

      for (const part of splitAtRandom(createStream(random), random)) socket.receive(part);
      await vi.advanceTimersByTimeAsync(0);

      // Some of the data can't be decrypted, which ends the link. The app skips all other damaged data.
      if (socket.isClosed)
        expect(disconnectReasons(), `seed ${seed}`).toEqual([DisconnectReason.ENCRYPTION_FAIL]);
      else expect(disconnectReasons(), `seed ${seed}`).toEqual([]);
    }
    expect(onRejection).not.toHaveBeenCalled();
  });
});

function createRandomBytes(random: () => number): Uint8Array {
  const length = 1 + Math.floor(random() * 2000);
  return Uint8Array.from({ length }, () => Math.floor(random() * 256));
}

function* splitAtRandom(stream: Uint8Array, random: () => number): Generator<Uint8Array> {
  for (let start = 0; start < stream.length; ) {
    const end = start + 1 + Math.floor(random() * 200);
    yield stream.subarray(start, end);
    start = end;
  }
}

function damageConversation(random: () => number): Uint8Array {
  const damaged = Uint8Array.from(conversation.fromLamp);
  for (let count = Math.floor(random() * 4); count > 0; count--)
    damaged[Math.floor(random() * damaged.length)] = Math.floor(random() * 256);
  return damaged;
}

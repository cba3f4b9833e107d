import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { devicesSlice } from '#/devices/devicesSlice';
import { envelope, PacketType } from '../framing/packet';
import { createRandom } from '../managers/testing/createRandom';
import { DisconnectReason } from './disconnectReason';
import { connectOverTcp, lamp } from './testing/connectOverTcp';
import { conversation } from './testing/recordedConversation';

// Data that can't be decrypted ends the link to a device. The app skips all other data that it can't use.

beforeEach(() => {
  vi.useFakeTimers();
  createTestStore([accountSlice, devicesSlice]);
});
afterEach(() => vi.useRealTimers());

describe('an unencrypted packet', () => {
  it.each([
    ['incomplete JSON', envelope('{"type":')],
    ['null', envelope('null')],
    ['a list', envelope('[1]')],
    // An error with this text usually means that the link is lost. In a packet, it must not end the link.
    ['the text "Socket is closed" without its closing quote', envelope('"Socket is closed')],
    ['nothing', envelope('')],
    ['a type that the app doesn’t use', envelope(new Uint8Array(3), PacketType.PING)],
    ['an unknown type', envelope(new Uint8Array(3), 200 as PacketType)],
  ])('with %s is skipped', async (_, packet) => {
    const { socket, sendFromDevice, disconnectReasons, shownStates } = connectOverTcp(lamp);
    await sendFromDevice({ type: 'status', status: 'off' });

    socket.receive(packet);
    await sendFromDevice({ type: 'status', status: 'on' });

    expect(disconnectReasons()).toEqual([]);
    expect(shownStates()).toMatchObject([{ status: 'off' }, { status: 'on' }]);
  });
});

describe('damaged data', () => {
  const onRejection = vi.fn();
  beforeEach(() => {
    onRejection.mockClear();
    process.on('unhandledRejection', onRejection);
  });
  afterEach(() => void process.off('unhandledRejection', onRejection));

  it.each<[string, (random: () => number) => Uint8Array]>([
    ['random bytes', createRandomBytes],
    ['a recorded conversation with up to three wrong bytes', damageConversation],
  ])('such as %s causes no error except a failed decryption', async (_, createStream) => {
    for (let seed = 1; seed <= 150; seed++) {
      const random = createRandom(1_000_000 * seed); // with small seeds, the first number is always close to 0
      const { socket, disconnectReasons } = connectOverTcp(lamp);

      for (const part of splitAtRandom(createStream(random), random)) socket.receive(part);
      await vi.advanceTimersByTimeAsync(0);

      const onlyAllowedReason = DisconnectReason.ENCRYPTION_FAIL;
      expect(disconnectReasons(), `seed ${seed}`).toEqual(socket.isClosed ? [onlyAllowedReason] : []);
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

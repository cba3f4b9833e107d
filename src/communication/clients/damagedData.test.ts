import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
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
    ['incomplete JSON that contains the error text of a lost link', envelope('"Socket is closed')],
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

it('an encrypted packet that can’t be decrypted ends the link', async () => {
  const { socket, disconnectReasons } = connectOverTcp(lamp);

  const incompleteBlock = new Uint8Array(3); // the cipher needs blocks of 16 bytes
  socket.receive(envelope(incompleteBlock, PacketType.ENCRYPTED));
  await vi.advanceTimersByTimeAsync(0);

  expect(socket.isClosed).toBe(true);
  expect(disconnectReasons()).toEqual([DisconnectReason.ENCRYPTION_FAIL]);
});

it.each([
  ['random bytes', createRandomBytes],
  ['a recorded conversation with up to three wrong bytes', damageConversation],
])('%s can end the link only by a failed decryption', async (_, createData) => {
  const unhandledErrors = recordUnhandledErrors();

  for (let seed = 1; seed <= 150; seed++) {
    const random = createRandom(1_000_000 * seed); // with small seeds, the first number is always close to 0
    const { socket, disconnectReasons } = connectOverTcp(lamp);

    for (const part of splitAtRandom(createData(random), random)) socket.receive(part);
    await vi.advanceTimersByTimeAsync(0);

    const allowedReasons = socket.isClosed ? [DisconnectReason.ENCRYPTION_FAIL] : [];
    expect(disconnectReasons(), `why the link has ended with seed ${seed}`).toEqual(allowedReasons);
  }
  expect(unhandledErrors).toEqual([]);
});

/** Returns a list to which all unhandled errors of the current test are added. */
function recordUnhandledErrors(): unknown[] {
  const errors: unknown[] = [];
  const record = (error: unknown) => void errors.push(error);
  process.on('unhandledRejection', record);
  onTestFinished(() => void process.off('unhandledRejection', record));
  return errors;
}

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

import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { devicesSlice } from '#/devices/devicesSlice';
import { envelope, PacketType } from '../framing/packet';
import { DisconnectReason } from './disconnectReason';
import { connectOverTcp, lamp } from './testing/connectOverTcp';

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
    // The app recognises a lost link by this text in an error, and the error of a failed parser quotes the packet.
    ['the text "Socket is closed" instead of JSON', envelope('Socket is closed')],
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

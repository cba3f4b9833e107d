/*
 * Compares the client's encryption and decryption with a recorded exchange. In one direction, the
 * client sends the phone's messages at their recorded times, and its packets must equal the
 * recorded ones. In the other, the lamp's bytes are fed to the socket in two pieces, cut at each
 * possible position, and the client must show the same states every time.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { devicesSlice } from '#/devices/devicesSlice';
import { connectOverTcp, lamp } from './testing/connectOverTcp';
import { findBytesFromRecordedLamp, findPacketFromRecordedPhone } from './testing/recordedConversation';

// A phone and a lamp were recorded while they sent each other the messages below. The recording contains each message,
// its time, and the encrypted bytes that were sent for it. In these tests, the app uses the same key as the recorded phone.

beforeEach(() => {
  vi.useFakeTimers();
  createTestStore([accountSlice, devicesSlice]);
});
afterEach(() => vi.useRealTimers());

it('the app encrypts each message to the same bytes as the recorded phone', async () => {
  const { client, socket } = connectOverTcp(lamp);
  const commands = 'C 30 6 * * 0,1,2,3,4;s 1;gbr 127 500;p 500;';
  const messagesFromPhone = [
    { time: '2026-01-01T00:00:00.000Z', message: { type: 'request' } },
    { time: '2026-01-01T00:00:01.000Z', message: { type: 'request', status: 'on' } },
    { time: '2026-01-01T00:00:01.100Z', message: { type: 'ping' } },
    {
      time: '2026-01-01T00:00:02.000Z',
      message: { type: 'routine', action: 'put', id: '201', scene: '0', commands },
    },
  ];

  for (const { time, message } of messagesFromPhone) {
    // This sets the date without firing timers, so no limit for an answer runs out between the
    // messages.
    vi.setSystemTime(time); // the app adds it to each message
    await client.send(message);

    const recordedPacket = findPacketFromRecordedPhone({ time, message });
    expect(socket.written.at(-1), `packet of a ${message.type}`).toEqual(recordedPacket);
  }
  // An extra packet written before one of the expected ones would escape the comparisons above,
  // which look at the last packet only.
  expect(socket.written).toHaveLength(4);
});

describe('the app decrypts the recorded bytes to the messages of the lamp', () => {
  const off = {
    type: 'status',
    status: 'off',
    brightness: { percentage: 50 },
    mode: 'cct',
    temperature: 2700,
  };
  const on = { type: 'status', status: 'on' };
  const errorWithoutText = { type: 'error' }; // which the app ignores
  // The ü takes two bytes in UTF-8, so a decoder that took each byte for a character would garble
  // this text.
  const error = { type: 'error', error: 'Küche: No routine slots left' };
  const bytes = findBytesFromRecordedLamp([off, on, { type: 'pong' }, errorWithoutText, error]);

  it('wherever the network splits the bytes in two', async () => {
    for (let splitAt = 0; splitAt < bytes.length; splitAt++) {
      // Each split needs a new link, because decrypting a packet depends on the ones before it. At
      // 0, the first piece is empty.
      const { client, socket, shownStates } = connectOverTcp(lamp);
      const onError = vi.fn();
      client.onError(onError);

      socket.receive(bytes.subarray(0, splitAt));
      socket.receive(bytes.subarray(splitAt));
      await vi.advanceTimersByTimeAsync(0);

      expect(shownStates(), `split at ${splitAt}`).toEqual([off, on]);
      expect(onError.mock.calls).toEqual([['Küche: No routine slots left']]);
    }
  });

  it('even if the first bytes arrive together with the end of the handshake', async () => {
    for (let count = 0; count < bytes.length; count++) {
      // These bytes are handed over when the link is created, and the rest follows through the
      // socket. Neither part may be lost or change places.
      const { socket, shownStates } = connectOverTcp(lamp, { receivedBytes: bytes.subarray(0, count) });

      socket.receive(bytes.subarray(count));
      await vi.advanceTimersByTimeAsync(0);

      expect(shownStates(), `first ${count} bytes`).toEqual([off, on]);
    }
  });
});

import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { envelope, PacketType } from '../framing/packet';
import type { DeviceMessage } from '../messages/deviceMessage';
import { connectOverTcp, lamp, recordedPackets } from './testing/connectOverTcp';

/*
 * Older devices and the app send each other encrypted packets. A phone and a lamp were recorded while they did so: the
 * recording contains each message, and the bytes that were sent for it. In these tests, the app uses the same key.
 *
 * The app skips data that it can't use. Only data that it can't decrypt ends the link.
 */

/** The bytes of the five packets that the recorded lamp has sent. */
const packetsOfLamp = recordedPackets
  .filter(({ from }) => from === 'device')
  .map(({ bytes }) => Buffer.from(bytes, 'hex'));
const bytesOfLamp = Buffer.concat(packetsOfLamp);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('the app encrypts each message to the same bytes as the recorded phone', async () => {
  const { client, socket } = connectOverTcp(lamp);

  for (const { message, bytes } of recordedPackets.filter(({ from }) => from === 'phone')) {
    const { ts, ...messageWithoutTime } = message as DeviceMessage & { ts: number };
    vi.setSystemTime(ts); // the app adds it to each message
    await client.send(messageWithoutTime);

    expect(Buffer.from(socket.written.at(-1)!).toString('hex'), `packet of a ${message!.type}`).toBe(bytes);
  }
  expect(socket.written).toHaveLength(4);
});

describe('the app decrypts the bytes of the recorded lamp', () => {
  const firstState = {
    type: 'status',
    status: 'off',
    brightness: { percentage: 50 },
    mode: 'cct',
    temperature: 2700,
  };
  const secondState = { type: 'status', status: 'on' };
  // A pong, an error without a text and an error with a text follow. The app ignores the one without a text.

  it('wherever the network splits them in two', async () => {
    for (let splitAt = 0; splitAt < bytesOfLamp.length; splitAt++) {
      const { client, socket, shownStates } = connectOverTcp(lamp);
      const onError = vi.fn();
      client.onError(onError);

      socket.receive(bytesOfLamp.subarray(0, splitAt));
      socket.receive(bytesOfLamp.subarray(splitAt));
      await vi.advanceTimersByTimeAsync(0);

      expect(shownStates(), `split at ${splitAt}`).toEqual([firstState, secondState]);
      expect(onError.mock.calls).toEqual([['Küche: No routine slots left']]);
    }
  });

  it('even if the first ones arrive together with the end of the handshake', async () => {
    for (let count = 0; count < bytesOfLamp.length; count++) {
      const receivedBytes = bytesOfLamp.subarray(0, count);
      const { socket, shownStates } = connectOverTcp(lamp, { receivedBytes });

      socket.receive(bytesOfLamp.subarray(count));
      await vi.advanceTimersByTimeAsync(0);

      expect(shownStates(), `first ${count} bytes`).toEqual([firstState, secondState]);
    }
  });
});

/*
 * The lamp first reports that it is off, then that it is on. These tests damage the packet of the second report:
 *
 * byte 0 and 1   the length of the encrypted message
 * byte 2         the number of the protocol
 * byte 3         the type of the packet
 * byte 4 to 35   the encrypted message
 */
describe('a damaged byte', () => {
  const endedLink = { isClosed: true, reasons: ['ENCRYPTION_FAIL'] };
  const openLink = { isClosed: false, reasons: [] };

  it.each([
    [
      'makes the app wait for more data if the packet seems longer than all data',
      { byte: 0, shown: ['off'], link: openLink },
    ],
    ['ends the link if the packet seems a little longer', { byte: 1, shown: ['off'], link: endedLink }],
    ['is harmless in the number of the protocol', { byte: 2, shown: ['off', 'on'], link: openLink }],
    // The app then skips the packet, without which it can't decrypt the next one.
    ['ends the link if the packet seems to have another type', { byte: 3, shown: ['off'], link: endedLink }],
    ['ends the link if the encrypted message begins with it', { byte: 4, shown: ['off'], link: endedLink }],
    ['ends the link if the encrypted message ends with it', { byte: 35, shown: ['off'], link: endedLink }],
  ])('%s', async (_, { byte, shown, link }) => {
    const { socket, shownStates, disconnectReasons } = connectOverTcp(lamp);
    const damagedBytes = Buffer.from(bytesOfLamp);
    damagedBytes[packetsOfLamp[0]!.length + byte]! ^= 1;

    socket.receive(damagedBytes);
    await vi.advanceTimersByTimeAsync(0);

    expect(shownStates().map(({ status }) => status)).toEqual(shown);
    expect({ isClosed: socket.isClosed, reasons: disconnectReasons() }).toEqual(link);
  });
});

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
  expect(disconnectReasons()).toEqual(['ENCRYPTION_FAIL']);
});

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

/**
 * The packets that the recorded lamp has sent: two states, a pong, an error without a text and an error with a text. The
 * app ignores the one without a text.
 */
const packetsOfLamp = recordedPackets
  .filter(({ from }) => from === 'device')
  .map(({ bytes }) => Buffer.from(bytes, 'hex'));
const bytesOfLamp = Buffer.concat(packetsOfLamp);
const firstState = {
  type: 'status',
  status: 'off',
  brightness: { percentage: 50 },
  mode: 'cct',
  temperature: 2700,
};
const secondState = { type: 'status', status: 'on' };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('the app encrypts each message to the same bytes as the recorded phone', async () => {
  const { client, socket, received } = connectOverTcp(lamp);

  for (const { message, bytes } of recordedPackets.filter(({ from }) => from === 'phone')) {
    const { ts, ...messageWithoutTime } = message as DeviceMessage & { ts: number };
    vi.setSystemTime(ts); // the app adds it to each message
    await client.send(messageWithoutTime);

    expect(Buffer.from(socket.written.at(-1)!).toString('hex'), `packet of a ${message!.type}`).toBe(bytes);
  }
  expect(socket.written).toHaveLength(4);
  expect(received).toMatchObject([
    { type: 'request' }, // requests the lamp's state
    { type: 'request', status: 'on' },
    { type: 'ping' },
    { type: 'routine', action: 'put' },
  ]);
});

describe('the app decrypts the bytes of the recorded lamp', () => {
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

  it('even if a packet has another protocol number', async () => {
    const { socket, shownStates } = connectOverTcp(lamp);
    const changedBytes = Buffer.from(bytesOfLamp);
    changedBytes[2] = 1; // the protocol number of the first packet, which was 0

    socket.receive(changedBytes);
    await vi.advanceTimersByTimeAsync(0);

    expect(shownStates()).toEqual([firstState, secondState]);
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

// Without this packet, the app couldn't decrypt any later one either.
describe('an encrypted packet ends the link', () => {
  it('if a byte of it is damaged', async () => {
    const { socket, shownStates, disconnectReasons } = connectOverTcp(lamp);
    const [packetOfFirstState, packetOfSecondState] = packetsOfLamp;
    const damagedPacket = Buffer.from(packetOfSecondState!);
    damagedPacket[4]! ^= 1; // the first byte after the header

    socket.receive(Buffer.concat([packetOfFirstState!, damagedPacket]));
    await vi.advanceTimersByTimeAsync(0);

    expect(shownStates()).toEqual([firstState]);
    expect(socket.isClosed).toBe(true);
    expect(disconnectReasons()).toEqual(['ENCRYPTION_FAIL']);
  });

  it('if it has too few bytes to be decrypted', async () => {
    const { socket, disconnectReasons } = connectOverTcp(lamp);

    const incompleteBlock = new Uint8Array(3); // the cipher needs blocks of 16 bytes
    socket.receive(envelope(incompleteBlock, PacketType.ENCRYPTED));
    await vi.advanceTimersByTimeAsync(0);

    expect(socket.isClosed).toBe(true);
    expect(disconnectReasons()).toEqual(['ENCRYPTION_FAIL']);
  });
});

import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { devicesSlice } from '#/devices/devicesSlice';
import { connectOverTcp, lamp } from './testing/connectOverTcp';
import { conversation } from './testing/recordedConversation';

// In the recorded conversation, a phone requests a lamp's state, switches the lamp on, pings it, and tries to store a
// routine. Both sides encrypt their packets. These are the lamp's answers, except the one to the ping:
const statesFromLamp = [
  { type: 'status', status: 'off', brightness: { percentage: 50 }, mode: 'cct', temperature: 2700 },
  { type: 'status', status: 'on' },
];
const errorFromLamp = 'Küche: No routine slots left';

beforeEach(() => {
  vi.useFakeTimers();
  createTestStore([accountSlice, devicesSlice]);
});
afterEach(() => vi.useRealTimers());

it('the app sends the same bytes as the recorded phone', async () => {
  const { client, socket } = connectOverTcp(lamp);

  for (const { sentAt, message, packet } of conversation.fromPhone) {
    vi.setSystemTime(sentAt); // each packet contains the time
    await client.send(message);
    expect(socket.written.at(-1)).toEqual(packet);
  }

  expect(socket.written).toHaveLength(conversation.fromPhone.length);
});

it('the app can read the lamp’s messages wherever they are split in two', async () => {
  const bytes = conversation.fromLamp;
  for (let splitAt = 0; splitAt < bytes.length; splitAt++) {
    const { client, socket, shownStates } = connectOverTcp(lamp);
    const onError = vi.fn();
    client.onError(onError);

    socket.receive(bytes.subarray(0, splitAt));
    socket.receive(bytes.subarray(splitAt));
    await vi.advanceTimersByTimeAsync(0);

    expect(shownStates(), `split at ${splitAt}`).toEqual(statesFromLamp);
    expect(onError.mock.calls).toEqual([[errorFromLamp]]);
  }
});

it('the app can read the lamp’s messages even if the first bytes arrive with the handshake', async () => {
  const bytes = conversation.fromLamp;
  for (let length = 0; length < bytes.length; length++) {
    const { socket, shownStates } = connectOverTcp(lamp, { receivedBytes: bytes.subarray(0, length) });

    socket.receive(bytes.subarray(length));
    await vi.advanceTimersByTimeAsync(0);

    expect(shownStates(), `first ${length} bytes`).toEqual(statesFromLamp);
  }
});

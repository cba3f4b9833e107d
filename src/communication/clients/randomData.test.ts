/*
 * Feeds 150 seeded byte streams of each kind to new links, and checks that every link ends up in
 * one of two permitted states and that no error goes unhandled.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { devicesSlice } from '#/devices/devicesSlice';
import { DisconnectReason } from './disconnectReason';
import { connectOverTcp, lamp } from './testing/connectOverTcp';
import { createRandomBytes, damageConversation, recordUnhandledErrors } from './testing/randomData';

/** What may become of a lamp's link. The app skips wrong data, but can't go on after a failed decryption. */
const staysOpen = { isClosed: false, disconnectReasons: [] };
const endsByFailedDecryption = { isClosed: true, disconnectReasons: [DisconnectReason.ENCRYPTION_FAIL] };

beforeEach(() => {
  vi.useFakeTimers();
  createTestStore([accountSlice, devicesSlice]);
});
afterEach(() => vi.useRealTimers());

it.each([
  ['random bytes', createRandomBytes],
  ['a recorded conversation with up to three wrong bytes', damageConversation],
])('a link that receives %s stays open or ends by a failed decryption', async (_, createData) => {
  const unhandledErrors = recordUnhandledErrors();

  for (let seed = 1; seed <= 150; seed++) {
    const { socket, disconnectReasons } = connectOverTcp(lamp);

    // The chunks arrive back to back, with no time for promises in between. The next line lets the
    // pending work finish before the link is judged.
    for (const chunk of createData(seed)) socket.receive(chunk);
    await vi.advanceTimersByTimeAsync(0);

    const link = { isClosed: socket.isClosed, disconnectReasons: disconnectReasons() };
    // The data depends on the seed passed to `createData`, so the number in the message tells
    // which case to repeat.
    expect([staysOpen, endsByFailedDecryption], `seed ${seed}`).toContainEqual(link);
  }
  expect(unhandledErrors).toEqual([]);
});

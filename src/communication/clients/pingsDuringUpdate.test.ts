/*
 * Checks that a REST client sends no pings for 120 seconds after starting an update, and pings
 * again once that time is over or the update has failed. Each test calls updateFW, moves the fake
 * clock where needed, and provokes a ping directly or through a state request without an answer.
 * `requests` shows in order what reached the lamp, and `linkReports` whether the client gave up
 * the link.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { sleep } from '#/core/time';
import { devicesSlice } from '#/devices/devicesSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { connectOverRest, noAnswer } from './testing/connectOverRest';

/*
 * If a lamp doesn't answer a request, the app pings it. If the ping gets no answer either, the app ends its link to the
 * lamp. This must not happen while the lamp installs an update, because it can't answer then.
 */

const IMAGE = 'http://phone/image';
const lamp = createWhiteLamp('lamp', { cloudDeviceId: 'cloud-lamp', accessToken: 'the-token' });

/** Connects a lamp that accepts an update, and answers nothing else. */
const connectToUpdatableLamp = () =>
  connectOverRest(lamp, { update: { type: 'success' }, readState: noAnswer, ping: noAnswer });

beforeEach(() => {
  vi.useFakeTimers();
  createTestStore([accountSlice, devicesSlice]);
});
afterEach(() => vi.useRealTimers());

describe('for two minutes after the start of an update,', () => {
  it('the app sends no pings', async () => {
    const { client, requests } = connectToUpdatableLamp();
    await client.updateFW(IMAGE);

    // This is the last millisecond of the pause. At 120,000 ms, the client pings again, as a test
    // below shows.
    await vi.advanceTimersByTimeAsync(119_999);
    await client.ping();

    expect(requests).toEqual(['update']);
  });

  it('the app does not ping the lamp after a request without an answer', async () => {
    const { client, requests } = connectToUpdatableLamp();
    await client.updateFW(IMAGE);

    await client.request(); // reads the lamp's state
    await vi.advanceTimersByTimeAsync(119_999);

    expect(requests).toEqual(['update', 'readState']);
  });

  it('the link does not end if a ping from before the update gets no answer', async () => {
    const { client, device, linkReports } = connectToUpdatableLamp();
    // Delays the failure of this one ping, so that it starts before the update and fails during
    // it.
    device.ping.mockImplementationOnce(timeOutAfterFiveSeconds);

    const earlierPing = client.ping();
    await client.updateFW(IMAGE);
    await vi.advanceTimersByTimeAsync(5_000);
    // Awaited only now, because the ping can't settle until the clock has moved five seconds.
    await earlierPing;

    expect(linkReports).toEqual([]);
  });
});

describe('the app pings the lamp again after a request without an answer,', () => {
  it('if the update started two minutes ago', async () => {
    const { client, requests, linkReports } = connectToUpdatableLamp();
    await client.updateFW(IMAGE);
    await vi.advanceTimersByTimeAsync(120_000);

    await client.request();

    expect(requests).toEqual(['update', 'readState', 'ping']);
    expect(linkReports).toEqual(['the link has ended']);
  });

  it('if the update has failed', async () => {
    const { client, requests, linkReports } = connectOverRest(lamp, {
      update: noAnswer,
      readState: noAnswer,
      ping: noAnswer,
    });
    expect(await client.updateFW(IMAGE)).toEqual({ updateState: 'ERROR' });

    // No time has passed since the failed update, so a ping here shows that no pause is in force,
    // not that one has run out.
    await client.request();

    expect(requests).toContain('ping');
    expect(linkReports).toEqual(['the link has ended']);
  });
});

async function timeOutAfterFiveSeconds(): Promise<never> {
  await sleep(5_000);
  throw noAnswer;
}

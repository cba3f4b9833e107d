import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { sleep } from '#/core/time';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { connectOverRest, noAnswer } from './testing/connectOverRest';

const IMAGE = 'http://phone/image';
const lamp = createWhiteLamp('lamp', { cloudDeviceId: 'cloud-lamp', accessToken: 'the-token' });

/** The lamp answers no other requests, because it is busy with the update. */
const connectToLampThatAcceptsUpdates = () => connectOverRest(lamp, { update: { type: 'success' } });
const connectToLampThatRefusesUpdates = () => connectOverRest(lamp, { update: { type: 'error' } });
const connectToLampThatNeverAnswers = () => connectOverRest(lamp);

beforeEach(() => {
  vi.useFakeTimers();
  createTestStore([accountSlice, devicesSlice]);
});
afterEach(() => vi.useRealTimers());

// The app pings a lamp that doesn't answer a request, and ends the link if the ping gets no answer either. A lamp can't
// answer while it installs an update.
describe('after a lamp has accepted an update,', () => {
  it('the client skips every ping for two minutes', async () => {
    const { client, requests, linkReports } = connectToLampThatAcceptsUpdates();
    await client.updateFW(IMAGE);

    vi.advanceTimersByTime(119_999);
    await client.ping();
    expect(requests).toEqual(['update']);

    vi.advanceTimersByTime(1);
    await client.ping();
    expect(requests).toEqual(['update', 'ping']);
    expect(linkReports).toEqual(['the link has ended']); // because this ping got no answer
  });

  it('an unanswered request for its state does not cause a ping', async () => {
    const { client, requests } = connectToLampThatAcceptsUpdates();
    await client.updateFW(IMAGE);

    await client.request();
    await vi.advanceTimersByTimeAsync(119_999);

    expect(requests).toEqual(['update', 'readState']);
  });

  it('an unanswered ping from before the update does not end the link', async () => {
    const { client, device, linkReports } = connectToLampThatAcceptsUpdates();
    device.ping.mockImplementationOnce(async () => {
      await sleep(5_000);
      throw noAnswer;
    });

    const ping = client.ping();
    await client.updateFW(IMAGE);
    await vi.advanceTimersByTimeAsync(5_000);
    await ping;

    expect(linkReports).toEqual([]);
  });
});

describe('an update', () => {
  // The lamp can't answer while it installs the update, so the app doesn't wait for the end of the installation.
  it('is reported as installed as soon as the lamp accepts it', async () => {
    const { client } = connectToLampThatAcceptsUpdates();

    expect(await client.updateFW(IMAGE)).toEqual({ updateState: 'INSTALLED' });
  });

  it('fails if the lamp refuses it', async () => {
    const { client } = connectToLampThatRefusesUpdates();

    expect(await client.updateFW(IMAGE)).toEqual({ updateState: 'ERROR' });
  });

  it('does not prevent pings after it has failed', async () => {
    const { client, requests, linkReports } = connectToLampThatNeverAnswers();
    expect(await client.updateFW(IMAGE)).toEqual({ updateState: 'ERROR' });

    await client.ping();

    expect(requests).toContain('ping');
    expect(linkReports).toEqual(['the link has ended']); // because the ping got no answer
  });
});

// The answer may have been lost, so the app then requests the lamp's version.
describe('an update to V2 that the lamp does not answer', () => {
  it.each([
    ['succeeds if the lamp then reports V2', { reportedVersion: 'V2', updateState: 'INSTALLED' }],
    ['succeeds if the lamp reports v2 in lower case', { reportedVersion: 'v2', updateState: 'INSTALLED' }],
    ['fails if the lamp still reports V1', { reportedVersion: 'V1', updateState: 'ERROR' }],
  ])('%s', async (_, { reportedVersion, updateState }) => {
    dispatch(deviceActions.addDevice({ ...lamp, firmwareUpdateTargetVersion: 'V2' }));
    const { client } = connectOverRest(lamp, { readSystemInfo: { app_ver: reportedVersion } });

    expect(await client.updateFW(IMAGE)).toEqual({ updateState });
  });
});

/*
 * Checks what a client at home reports about a firmware update, and how a started update holds
 * back the pings that decide whether the link ends. Each test lists the simulated lamp's answers,
 * calls the client, and then compares the result of the update, the operations in `requests` or
 * the entries in `linkReports`. Fake timers make time stand still until a test advances it, so the
 * two minutes can be checked to the millisecond.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { dispatch } from '#/core/store/storeAccess';
import { createDeferred } from '#/core/testing/createDeferred';
import { deviceActions } from '#/devices/devicesSlice';
import { createWhiteLamp } from '#/devices/testing/records';
import { connectOverRest, noAnswer } from './testing/connectOverRequests';

const IMAGE = 'http://phone/image';
const lamp = createWhiteLamp('lamp', { cloudDeviceId: 'cloud-lamp', accessToken: 'the-token' });

beforeEach(() => void vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

describe('an update', () => {
  it('is reported as installed as soon as the lamp accepts it, because the lamp can’t answer after that', async () => {
    const { client } = connectOverRest(lamp, { updateFirmwareViaREST: { type: 'success' } });

    expect(await client.updateFW(IMAGE)).toEqual({ updateState: 'INSTALLED' });
  });

  it('fails if the lamp refuses it', async () => {
    // A refusal is an answer too: it arrives as `{ data: { type: 'error' } }`, unlike `noAnswer`,
    // which arrives as `{ error }`. The system info is listed because an operation without an
    // entry makes the test fail.
    const { client } = connectOverRest(lamp, {
      updateFirmwareViaREST: { type: 'error' },
      getDeviceSystemInfoLegacy: noAnswer,
    });

    expect(await client.updateFW(IMAGE)).toEqual({ updateState: 'ERROR' });
  });

  // The lamp may have installed the update although its answer was lost. So the app then reads which version it has.
  it.each([
    ['has succeeded if the lamp has V2 afterwards', { versionOfLamp: 'V2', updateState: 'INSTALLED' }],
    ['has succeeded if the lamp writes v2 in lower case', { versionOfLamp: 'v2', updateState: 'INSTALLED' }],
    ['has failed if the lamp still has V1', { versionOfLamp: 'V1', updateState: 'ERROR' }],
  ])('to V2 that gets no answer %s', async (_, { versionOfLamp, updateState }) => {
    const { client } = connectOverRest(lamp, {
      updateFirmwareViaREST: noAnswer,
      getDeviceSystemInfoLegacy: { app_ver: versionOfLamp },
    });
    // Must come after `connectOverRest`, which creates a new, empty store. A record added earlier
    // would not be in it, and the target version V2 would be missing from the comparison.
    dispatch(deviceActions.addDevice({ ...lamp, firmwareUpdateTargetVersion: 'V2' }));

    expect(await client.updateFW(IMAGE)).toEqual({ updateState });
  });
});

// If a lamp doesn't answer a request, the app pings it. If the ping gets no answer either, the app ends its link to the
// lamp. This must not happen while the lamp installs an update, because it can't answer then.
describe('for two minutes after the start of an update,', () => {
  it('the app sends no pings, not even after a request without an answer', async () => {
    const { client, requests } = connectToUpdatableLamp();
    await client.updateFW(IMAGE);

    await client.request(); // reads the lamp's state
    // One millisecond short of the 120,000 at which pings are allowed again.
    await vi.advanceTimersByTimeAsync(119_999);
    await client.ping();

    expect(requests).toEqual(['updateFirmwareViaREST', 'getDeviceStateLocal']);
  });

  it('the link does not end if a ping from before the update gets no answer', async () => {
    const { promise: answerToPing, resolve: endPing } = createDeferred<Error>();
    const { client, linkReports } = connectOverRest(lamp, {
      updateFirmwareViaREST: { type: 'success' },
      getDevicePingLocal: answerToPing,
    });

    // Not awaited yet, because this ping stays open until `endPing` is called. The update thus
    // starts while the ping is under way.
    const earlierPing = client.ping();
    await client.updateFW(IMAGE);
    endPing(noAnswer);
    await earlierPing;

    expect(linkReports).toEqual([]);
  });
});

describe('the app pings the lamp again after a request without an answer', () => {
  it('if the update started two minutes ago', async () => {
    const { client, requests, linkReports } = connectToUpdatableLamp();
    await client.updateFW(IMAGE);
    // At exactly 120,000 ms the pause is over, so the unanswered state request leads to a ping,
    // and the unanswered ping ends the link.
    await vi.advanceTimersByTimeAsync(120_000);

    await client.request();

    expect(requests).toEqual(['updateFirmwareViaREST', 'getDeviceStateLocal', 'getDevicePingLocal']);
    expect(linkReports).toEqual(['the link has ended']);
  });

  it('if the update has failed', async () => {
    const { client, requests, linkReports } = connectOverRest(lamp, {
      updateFirmwareViaREST: noAnswer,
      getDeviceSystemInfoLegacy: noAnswer,
      getDeviceStateLocal: noAnswer,
      getDevicePingLocal: noAnswer,
    });
    expect(await client.updateFW(IMAGE)).toEqual({ updateState: 'ERROR' });

    // No time has passed since the update, so a failed update must lift the pause at once.
    await client.request();

    expect(requests).toContain('getDevicePingLocal');
    expect(linkReports).toEqual(['the link has ended']);
  });
});

/** Connects a lamp that accepts an update, and answers nothing else. */
function connectToUpdatableLamp() {
  return connectOverRest(lamp, {
    updateFirmwareViaREST: { type: 'success' },
    getDeviceStateLocal: noAnswer,
    getDevicePingLocal: noAnswer,
  });
}

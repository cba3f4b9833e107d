import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { connectOverRest } from './testing/connectOverRest';

const IMAGE = 'http://phone/image';
const lamp = createWhiteLamp('lamp', { cloudDeviceId: 'cloud-lamp', accessToken: 'the-token' });
const accepted = { type: 'success' };
const refused = { type: 'error' };

beforeEach(() => {
  vi.useFakeTimers();
  createTestStore([accountSlice, devicesSlice]);
});
afterEach(() => vi.useRealTimers());

/*
 * A lamp that installs an update can't answer. If it were pinged, the app would give up the link. `connectOverRest` takes
 * the lamp's answers, by the name of the request. All other requests, such as pings, get no answer.
 */
describe('while a lamp installs an update that it has accepted', () => {
  it('it is not pinged for two minutes, even if a request fails', async () => {
    const { client, requests, linkReports } = connectOverRest(lamp, { update: accepted });
    expect(await client.updateFW(IMAGE)).toEqual({ updateState: 'INSTALLED' }); // from now on, the lamp is busy

    await client.request(); // asks for the lamp's state, and gets no answer
    vi.advanceTimersByTime(119_999);
    await client.ping();
    expect(requests).toEqual(['update', 'readState']);

    vi.advanceTimersByTime(1);
    await client.ping();
    expect(requests).toEqual(['update', 'readState', 'ping']);
    expect(linkReports).toEqual(['the link has ended']); // because this ping got no answer
  });

  it('its link stays open even if a ping that was sent before the update fails', async () => {
    const { client, linkReports } = connectOverRest(lamp, { update: accepted });

    const earlierPing = client.ping();
    await client.updateFW(IMAGE);
    await earlierPing;

    expect(linkReports).toEqual([]);
  });
});

describe('an update', () => {
  it('fails if the lamp refuses it', async () => {
    const { client } = connectOverRest(lamp, { update: refused });

    expect(await client.updateFW(IMAGE)).toEqual({ updateState: 'ERROR' });
  });

  it.each([
    ['succeeds if the lamp has the new version afterwards', 'v2', 'INSTALLED'], // lower case is accepted, too
    ['fails if the lamp still has the old version', 'V1', 'ERROR'],
  ])('that the lamp does not answer %s', async (_, reportedVersion, updateState) => {
    dispatch(deviceActions.addDevice({ ...lamp, firmwareUpdateTargetVersion: 'V2' }));
    const { client } = connectOverRest(lamp, { readSystemInfo: { app_ver: reportedVersion } });

    expect(await client.updateFW(IMAGE)).toEqual({ updateState });
  });

  it('that has failed doesn’t prevent pings', async () => {
    const { client, linkReports } = connectOverRest(lamp);
    expect(await client.updateFW(IMAGE)).toEqual({ updateState: 'ERROR' }); // the lamp hasn't answered

    await client.ping();

    expect(linkReports).toEqual(['the link has ended']);
  });
});

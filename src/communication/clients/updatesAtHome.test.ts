import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { connectOverRest, noAnswer } from './testing/connectOverRest';

const IMAGE = 'http://phone/image';
const lamp = createWhiteLamp('lamp', { accessToken: 'the-token' });

beforeEach(() => {
  vi.useFakeTimers();
  createTestStore([accountSlice, devicesSlice]);
});
afterEach(() => vi.useRealTimers());

describe('an update', () => {
  it('is reported as installed as soon as the lamp accepts it, because the lamp can’t answer after that', async () => {
    const { client } = connectOverRest(lamp, { update: { type: 'success' } });

    expect(await client.updateFW(IMAGE)).toEqual({ updateState: 'INSTALLED' });
  });

  it('fails if the lamp refuses it', async () => {
    const { client } = connectOverRest(lamp, { update: { type: 'error' } });

    expect(await client.updateFW(IMAGE)).toEqual({ updateState: 'ERROR' });
  });
});

// The lamp may have installed the update although its answer was lost. So the app then asks which version it has.
describe('an update to V2 that gets no answer', () => {
  it.each([
    ['has succeeded if the lamp has V2 afterwards', { versionOfLamp: 'V2', updateState: 'INSTALLED' }],
    ['has succeeded if the lamp writes v2 in lower case', { versionOfLamp: 'v2', updateState: 'INSTALLED' }],
    ['has failed if the lamp still has V1', { versionOfLamp: 'V1', updateState: 'ERROR' }],
  ])('%s', async (_, { versionOfLamp, updateState }) => {
    dispatch(deviceActions.addDevice({ ...lamp, firmwareUpdateTargetVersion: 'V2' }));
    const { client } = connectOverRest(lamp, {
      update: noAnswer,
      readSystemInfo: { app_ver: versionOfLamp },
    });

    expect(await client.updateFW(IMAGE)).toEqual({ updateState });
  });
});

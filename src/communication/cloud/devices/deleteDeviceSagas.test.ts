import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import { dispatch, getState } from '#/core/store/storeAccess';
import { deviceActions } from '#/devices/devicesSlice';
import { homeSync } from '../sync/sharedLists';
import { lamp, removeAsUser, sentMethods, startWithLampInCloud } from './testing/startWithLampInCloud';

// A device that the user removes is also deleted from the cloud. If the cloud is down, the app retries that later.

const logWarning = vi.hoisted(() => vi.fn());
vi.mock('#/core/logging/log', () => ({ logS: () => {}, warnS: logWarning }));
vi.mock('#/core/environment', async (original) => ({
  ...(await original<typeof import('#/core/environment')>()),
  getApiEndpoint: async () => 'http://cloud',
}));
vi.mock('#/platform/http', () => import('#/core/requests/testing/fakeCloud'));
/** Before the app retries a deletion, it reads what other phones have changed. */
const readChangesOfOtherPhones = vi.spyOn(homeSync, 'untilRead');

beforeEach(() => {
  vi.useFakeTimers();
  logWarning.mockClear();
  readChangesOfOtherPhones.mockResolvedValue();
  startWithLampInCloud();
});
afterEach(async () => {
  // A logout ends all retries.
  dispatch(accountActions.logout());
  await vi.runAllTimersAsync();
  vi.useRealTimers();
});

describe('a device that the user removes', () => {
  it('is deleted from the cloud and from the app', async () => {
    removeAsUser({ localDeviceId: 'lamp', cloudDeviceId: 'cloud-lamp' });
    await vi.advanceTimersByTimeAsync(0);

    expect(fakeCloud.requests).toMatchObject([{ method: 'DELETE', url: 'http://cloud/device/cloud-lamp' }]);
    expect(getState().devices).toEqual({});
  });

  it('is only deleted from the app if the cloud doesn’t have it', async () => {
    removeAsUser({ localDeviceId: 'lamp', cloudDeviceId: undefined });
    await vi.advanceTimersByTimeAsync(0);

    expect(fakeCloud.requests).toEqual([]);
    expect(getState().devices).toEqual({});
  });

  it('is deleted from the app even if the cloud refuses, with a warning without secrets', async () => {
    fakeCloud.respond.mockResolvedValue({ status: 500, body: { token: 'secret' } });

    removeAsUser(lamp);
    await vi.advanceTimersByTimeAsync(0);

    expect(getState().devices).toEqual({});
    expect(logWarning.mock.calls).toEqual([
      ['removeDeviceSaga', 'error deleting device from cloud', 'Request failed with status code 500'],
    ]);
  });
});

describe('a deletion that fails because the cloud is down', () => {
  beforeEach(() => {
    fakeCloud.respond.mockResolvedValue({ status: 503 });
    removeAsUser(lamp);
  });

  it('is retried until the cloud is back', async () => {
    await vi.advanceTimersByTimeAsync(15_000); // the first retry follows after ten seconds
    expect(sentMethods()).toEqual(['DELETE', 'DELETE']);

    fakeCloud.respond.mockResolvedValue({});
    await vi.advanceTimersByTimeAsync(60_000); // more than enough for further retries, whose pauses get longer
    expect(sentMethods()).toEqual(['DELETE', 'DELETE', 'DELETE']);
  });

  // The device keeps its id in the cloud, so a retry would delete its new registration.
  it.each([
    ['has set up the device again', { cloudDeviceId: 'cloud-lamp' }],
    ['is setting up the device again', { cloudDeviceId: undefined }], // not registered yet
  ])('is not retried if another phone %s', async (_, { cloudDeviceId }) => {
    readChangesOfOtherPhones.mockImplementation(async () => {
      dispatch(deviceActions.setDevices({ lamp: { ...lamp, cloudDeviceId } }));
    });

    await vi.advanceTimersByTimeAsync(60_000);

    expect(sentMethods()).toEqual(['DELETE']);
  });
});

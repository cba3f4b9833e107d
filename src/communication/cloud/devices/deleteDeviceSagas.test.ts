import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import { dispatch, getState } from '#/core/store/storeAccess';
import { deviceActions, removeDeviceSignal } from '#/devices/devicesSlice';
import { homeSync } from '../sync/sharedLists';
import {
  deleteLampFromAppAndCloud,
  lamp,
  sentRequests,
  startWithLampInCloud,
} from './testing/startWithLampInCloud';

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

const DELETION = 'DELETE /device/cloud-lamp';

beforeEach(() => {
  vi.useFakeTimers();
  logWarning.mockClear();
  readChangesOfOtherPhones.mockResolvedValue();
  startWithLampInCloud();
});
afterEach(async () => {
  dispatch(accountActions.logout()); // ends all retries
  await vi.runAllTimersAsync();
  vi.useRealTimers();
});

describe('a lamp that the user removes', () => {
  it('is deleted from the cloud and from the app', async () => {
    deleteLampFromAppAndCloud();
    await vi.advanceTimersByTimeAsync(0);

    expect(sentRequests()).toEqual([DELETION]);
    expect(getState().devices).toEqual({});
  });

  it('is only deleted from the app if the cloud doesn’t have it', async () => {
    dispatch(removeDeviceSignal({ ...lamp, cloudDeviceId: undefined }));
    await vi.advanceTimersByTimeAsync(0);

    expect(sentRequests()).toEqual([]);
    expect(getState().devices).toEqual({});
  });

  it('is deleted from the app even if the cloud refuses', async () => {
    fakeCloud.respond.mockResolvedValue({ status: 500 });
    deleteLampFromAppAndCloud();
    await vi.advanceTimersByTimeAsync(0);

    expect(getState().devices).toEqual({});
  });

  it('causes a warning without the cloud’s answer, which may contain secrets, if the cloud refuses', async () => {
    fakeCloud.respond.mockResolvedValue({ status: 500, body: { token: 'secret' } });
    deleteLampFromAppAndCloud();
    await vi.advanceTimersByTimeAsync(0);

    expect(logWarning.mock.calls).toEqual([
      ['removeDeviceSaga', 'error deleting device from cloud', 'Request failed with status code 500'],
    ]);
  });
});

describe('a deletion that fails because the cloud is down', () => {
  beforeEach(() => {
    fakeCloud.respond.mockResolvedValue({ status: 503 });
    deleteLampFromAppAndCloud();
  });

  it('is retried until the cloud is back', async () => {
    await vi.advanceTimersByTimeAsync(10_000);
    expect(sentRequests()).toEqual([DELETION, DELETION]);

    fakeCloud.respond.mockResolvedValue({});
    await vi.advanceTimersByTimeAsync(60_000);
    expect(sentRequests()).toEqual([DELETION, DELETION, DELETION]);
  });

  // The lamp keeps its id in the cloud, so a retry would delete its new registration.
  it('is not retried if another phone has set up the lamp again', async () => {
    readChangesOfOtherPhones.mockImplementation(async () => {
      dispatch(deviceActions.setDevices({ lamp }));
    });
    await vi.advanceTimersByTimeAsync(60_000);

    expect(sentRequests()).toEqual([DELETION]);
  });

  it('is not retried while another phone is setting up the lamp again', async () => {
    const unregisteredLamp = { ...lamp, cloudDeviceId: undefined };
    readChangesOfOtherPhones.mockImplementation(async () => {
      dispatch(deviceActions.setDevices({ lamp: unregisteredLamp }));
    });
    await vi.advanceTimersByTimeAsync(60_000);

    expect(sentRequests()).toEqual([DELETION]);
  });
});

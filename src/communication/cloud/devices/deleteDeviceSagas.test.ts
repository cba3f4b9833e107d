import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { type DeviceRecord, deviceActions, devicesSlice, removeDeviceSignal } from '#/devices/devicesSlice';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { registerDevice } from '../registerDevice';
import { settingsSyncSlice } from '../sync/settingsSyncSlice';
import { homeSync } from '../sync/sharedLists';
import { deleteDeviceSagas } from './deleteDeviceSagas';

const warnS = vi.hoisted(() => vi.fn());
vi.mock('#/core/logging/log', () => ({ logS: () => {}, warnS }));
vi.mock('#/core/environment', async (original) => ({
  ...(await original<typeof import('#/core/environment')>()),
  getApiEndpoint: async () => 'http://cloud',
}));
vi.mock('#/platform/http', () => import('#/core/requests/testing/fakeCloud'));
/** Reads what other phones have changed. The app does this before it retries a deletion. */
const readChangesOfOtherPhones = vi.spyOn(homeSync, 'untilRead');

const lamp = createColourLamp('lamp', {
  cloudDeviceId: 'cloud-lamp',
  accessToken: 'first-token',
  onboardingComplete: true,
});

beforeEach(() => {
  vi.useFakeTimers();
  fakeCloud.reset();
  fakeCloud.respond.mockResolvedValue({ body: { id: 'cloud-lamp' } });
  warnS.mockClear();
  readChangesOfOtherPhones.mockResolvedValue();
  createTestStore([accountSlice, devicesSlice, settingsSyncSlice]).runSaga(deleteDeviceSagas);
  dispatch(accountActions.setAccountToken('account-token'));
  dispatch(deviceActions.addDevice(lamp));
});
afterEach(async () => {
  // A logout ends all retries.
  dispatch(accountActions.logout());
  await vi.runAllTimersAsync();
  vi.useRealTimers();
});

/** Removes a device as the user does, which also deletes it from the cloud. */
const removeAsUser = (device: Parameters<typeof removeDeviceSignal>[0]) =>
  void dispatch(removeDeviceSignal(device));
/** Returns what the app has sent to the cloud: "DELETE" deletes a device there, and "POST" registers it. */
const sentMethods = () => fakeCloud.requests.map(({ method }) => method);

/** Adds the lamp as a setup does: with a new token, and without its id in the cloud. Then registers it. */
async function setUpLampAgain(accessToken: string): Promise<void> {
  const record: DeviceRecord = { ...lamp, accessToken, cloudDeviceId: undefined };
  dispatch(deviceActions.addDevice(record));
  await registerDevice(record, 'test');
}

describe('a device that the user removes', () => {
  it('is deleted from the cloud and from the app', async () => {
    removeAsUser(lamp);
    await vi.advanceTimersByTimeAsync(0);

    expect(fakeCloud.requests).toMatchObject([{ method: 'DELETE', url: 'http://cloud/device/cloud-lamp' }]);
    expect(getState().devices).toEqual({});
  });

  it('is only deleted from the app if the cloud doesn’t have it', async () => {
    removeAsUser({ localDeviceId: 'lamp' });
    await vi.advanceTimersByTimeAsync(0);

    expect(fakeCloud.requests).toEqual([]);
    expect(getState().devices).toEqual({});
  });

  it('is deleted from the app even if the cloud refuses, with a warning without secrets', async () => {
    fakeCloud.respond.mockResolvedValue({ status: 500, body: { token: 'secret' } });

    removeAsUser(lamp);
    await vi.advanceTimersByTimeAsync(0);

    expect(getState().devices).toEqual({});
    expect(warnS.mock.calls).toEqual([
      ['removeDeviceSaga', 'error deleting device from cloud', 'Request failed with status code 500'],
    ]);
  });
});

it('a device whose setup is cancelled during its registration is deleted from the cloud again', async () => {
  const newLamp = createColourLamp('lamp');
  dispatch(deviceActions.setDevices({ lamp: newLamp }));
  const registration = registerDevice(newLamp, 'test');

  dispatch(deviceActions.removeDevice(newLamp)); // only removes it from the app
  await registration;

  expect(sentMethods()).toEqual(['POST', 'DELETE']);
  expect(fakeCloud.requests[1]!.url).toBe('http://cloud/device/cloud-lamp');
});

describe('a device that is set up again while it is being deleted', () => {
  it('stays, and is registered after its deletion', async () => {
    removeAsUser(lamp);
    const registration = setUpLampAgain('second-token');
    expect(sentMethods()).not.toContain('POST');
    await registration;

    expect(sentMethods()).toEqual(['DELETE', 'POST']);
    expect(getState().devices.lamp).toMatchObject({
      accessToken: 'second-token',
      cloudDeviceId: 'cloud-lamp',
    });
  });

  it('is registered with the latest token both times if it is set up twice', async () => {
    removeAsUser(lamp);
    await Promise.all([setUpLampAgain('second-token'), setUpLampAgain('third-token')]);

    // Both registrations wait for the deletion, and then use the token that is valid by then.
    const [, ...registrations] = fakeCloud.requests;
    expect(registrations).toHaveLength(2);
    for (const { body } of registrations)
      expect(JSON.parse(String(body))).toMatchObject({ accessToken: 'third-token' });
  });

  it('is registered even if the cloud never answers the deletion', async () => {
    fakeCloud.respond.mockReturnValueOnce(new Promise(() => {}));

    removeAsUser(lamp);
    const registration = setUpLampAgain('second-token');
    await vi.advanceTimersByTimeAsync(60_000);
    await registration;

    expect(sentMethods()).toEqual(['DELETE', 'POST']);
  });
});

describe('a deletion that fails because the cloud is down', () => {
  /** The app waits this long before its first retry, and then longer and longer. */
  const FIRST_PAUSE = 10_000;

  beforeEach(() => {
    fakeCloud.respond.mockResolvedValue({ status: 503 });
    removeAsUser(lamp);
  });

  it('is retried until the cloud is back', async () => {
    await vi.advanceTimersByTimeAsync(FIRST_PAUSE + 5_000); // long enough for one retry
    expect(sentMethods()).toEqual(['DELETE', 'DELETE']);

    fakeCloud.respond.mockResolvedValue({});
    await vi.advanceTimersByTimeAsync(60_000);
    expect(sentMethods()).toEqual(['DELETE', 'DELETE', 'DELETE']);
  });

  it('is not retried after the device has been set up again', async () => {
    await vi.advanceTimersByTimeAsync(FIRST_PAUSE - 5_000); // before the first retry
    fakeCloud.respond.mockResolvedValue({ body: { id: 'cloud-lamp' } });
    await setUpLampAgain('second-token');
    await vi.advanceTimersByTimeAsync(60_000);

    expect(sentMethods()).toEqual(['DELETE', 'POST']);
  });

  // A device has no id in the cloud until its setup has registered it.
  it.each([
    ['has set up the device again', { cloudDeviceId: 'cloud-lamp' }],
    ['is setting up the device again', { cloudDeviceId: undefined }],
  ])('is not retried if another phone %s', async (_, { cloudDeviceId }) => {
    readChangesOfOtherPhones.mockImplementation(async () => {
      dispatch(deviceActions.setDevices({ lamp: { ...lamp, cloudDeviceId } }));
    });

    await vi.advanceTimersByTimeAsync(60_000);

    expect(sentMethods()).toEqual(['DELETE']);
  });
});

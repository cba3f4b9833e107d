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
const untilHomeIsRead = vi.spyOn(homeSync, 'untilRead');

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
  untilHomeIsRead.mockResolvedValue();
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

describe('a removed device', () => {
  it('is deleted from the cloud and from the app', async () => {
    dispatch(removeDeviceSignal(lamp));
    await untilAnswered();

    expect(fakeCloud.requests).toMatchObject([{ method: 'DELETE', url: 'http://cloud/device/cloud-lamp' }]);
    expect(getState().devices).toEqual({});
  });

  it('is only deleted from the app if the cloud doesn’t have it', async () => {
    dispatch(removeDeviceSignal({ localDeviceId: 'lamp' }));
    await untilAnswered();

    expect(fakeCloud.requests).toEqual([]);
    expect(getState().devices).toEqual({});
  });

  it('is deleted from the app even if the cloud refuses, with a warning that contains no secrets', async () => {
    fakeCloud.respond.mockResolvedValue({ status: 500, body: { token: 'secret' } });

    dispatch(removeDeviceSignal(lamp));
    await untilAnswered();

    expect(getState().devices).toEqual({});
    expect(warnS.mock.calls).toEqual([
      ['removeDeviceSaga', 'error deleting device from cloud', 'Request failed with status code 500'],
    ]);
  });

  it('is deleted from the cloud even if its registration ends after the removal', async () => {
    const unregisteredLamp = createColourLamp('lamp');
    dispatch(deviceActions.setDevices({ lamp: unregisteredLamp }));
    const registration = registerDevice(unregisteredLamp, 'test');

    dispatch(deviceActions.removeDevice(unregisteredLamp));
    await registration;

    expect(sentMethods()).toEqual(['POST', 'DELETE']);
    expect(fakeCloud.requests[1]!.url).toBe('http://cloud/device/cloud-lamp');
  });
});

describe('a device that is set up again while it is being deleted', () => {
  it('stays, and is registered after its deletion', async () => {
    dispatch(removeDeviceSignal(lamp));
    const registration = setUpLampAgain('second-token');
    expect(sentMethods()).not.toContain('POST');
    await registration;

    expect(sentMethods()).toEqual(['DELETE', 'POST']);
    expect(getState().devices.lamp).toMatchObject({
      accessToken: 'second-token',
      cloudDeviceId: 'cloud-lamp',
    });
  });

  it('is registered with its latest token, even if it is set up twice', async () => {
    dispatch(removeDeviceSignal(lamp));
    await Promise.all([setUpLampAgain('second-token'), setUpLampAgain('third-token')]);

    const [, ...registrations] = fakeCloud.requests;
    expect(registrations).toHaveLength(2);
    for (const { body } of registrations)
      expect(JSON.parse(String(body))).toMatchObject({ accessToken: 'third-token' });
  });

  it('is registered even if the cloud never answers the deletion', async () => {
    fakeCloud.respond.mockReturnValueOnce(new Promise(() => {}));

    dispatch(removeDeviceSignal(lamp));
    const registration = setUpLampAgain('second-token');
    await vi.advanceTimersByTimeAsync(60_000);
    await registration;

    expect(sentMethods()).toEqual(['DELETE', 'POST']);
  });
});

describe('a deletion that fails because the cloud is down', () => {
  beforeEach(() => {
    fakeCloud.respond.mockResolvedValue({ status: 503 });
    dispatch(removeDeviceSignal(lamp));
  });

  it('is retried until the cloud is back', async () => {
    await vi.advanceTimersByTimeAsync(15_000);
    expect(sentMethods()).toEqual(['DELETE', 'DELETE']);

    fakeCloud.respond.mockResolvedValue({});
    await vi.advanceTimersByTimeAsync(60_000);
    expect(sentMethods()).toEqual(['DELETE', 'DELETE', 'DELETE']);
  });

  it('is not retried after the device has been set up again', async () => {
    await vi.advanceTimersByTimeAsync(5_000);
    fakeCloud.respond.mockResolvedValue({ body: { id: 'cloud-lamp' } });
    await setUpLampAgain('second-token');
    await vi.advanceTimersByTimeAsync(60_000);

    expect(sentMethods()).toEqual(['DELETE', 'POST']);
  });

  it.each([
    ['has set up the device again', { cloudDeviceId: 'cloud-lamp' }],
    ['is setting up the device again', { cloudDeviceId: undefined }],
  ])('is not retried if another phone %s', async (_, { cloudDeviceId }) => {
    untilHomeIsRead.mockImplementation(async () => {
      dispatch(deviceActions.setDevices({ lamp: { ...lamp, cloudDeviceId } }));
    });

    await vi.advanceTimersByTimeAsync(60_000);

    expect(sentMethods()).toEqual(['DELETE']);
  });
});

/** Adds the lamp as a setup does: with a new token, and without its id in the cloud. Then registers it. */
async function setUpLampAgain(accessToken: string) {
  const record: DeviceRecord = { ...lamp, accessToken, cloudDeviceId: undefined };
  dispatch(deviceActions.addDevice(record));
  await registerDevice(record, 'test');
}

function sentMethods() {
  return fakeCloud.requests.map(({ method }) => method);
}

async function untilAnswered() {
  await vi.advanceTimersByTimeAsync(0);
}

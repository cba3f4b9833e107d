import { beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import * as environment from '#/core/environment';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { type DeviceRecord, deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createColourLamp } from '#/devices/testing/records';
import { clientActions, clientSlice, deviceIpUpdateSignal } from '../../clientSlice';
import { deviceIpSagas, updateDeviceBySystemInfo } from './deviceIpSagas';

/*
 * The cloud knows each device's address at home and its firmware version. Requests contain the devices' ids in the
 * cloud, such as "cloud-lamp". The answers contain their local ids, such as "lamp".
 */

const logWarning = vi.hoisted(() => vi.fn());
vi.mock('#/core/logging/log', () => ({ logS: () => {}, warnS: logWarning }));
vi.mock('#/platform/http', () => import('#/core/requests/testing/fakeCloud'));
vi.spyOn(environment, 'getApiEndpoint').mockResolvedValue('http://cloud');

beforeEach(() => {
  logWarning.mockClear();
  fakeCloud.reset();
  createTestStore([accountSlice, clientSlice, devicesSlice]).runSaga(deviceIpSagas);
  dispatch(accountActions.setAccountToken('account-token'));
});

/** Adds a device that serves requests at home and is registered with the cloud. */
function addDevice(localDeviceId: string, fields: Partial<DeviceRecord> = {}): void {
  const registered = {
    cloudDeviceId: `cloud-${localDeviceId}`,
    hardwareRevision: '2',
    onboardingComplete: true,
  };
  dispatch(deviceActions.addDevice(createColourLamp(localDeviceId, { ...registered, ...fields })));
}

/** Makes the app request the addresses and versions of its devices, and waits until it has processed the answer. */
async function requestSystemInfo(): Promise<void> {
  dispatch(deviceIpUpdateSignal());
  await new Promise((resolve) => setTimeout(resolve)); // the simulated cloud answers at once
}

describe('the addresses of devices at home', () => {
  it('are requested together', async () => {
    addDevice('lamp');
    addDevice('strip');

    await requestSystemInfo();

    expect(fakeCloud.requests).toHaveLength(1);
    expect(fakeCloud.requests[0]!.body).toBe('{"deviceIds":["cloud-lamp","cloud-strip"]}');
  });

  it.each([
    ['is too old to serve requests', { hardwareRevision: '1' }],
    ['is not registered with the cloud', { cloudDeviceId: undefined }],
    ['is installing an update', { updateState: 'INSTALLING' as const }],
  ])('are not requested for a device that %s', async (_, fields) => {
    addDevice('lamp');
    addDevice('other-lamp', fields);

    await requestSystemInfo();

    expect(fakeCloud.requests).toHaveLength(1);
    expect(fakeCloud.requests[0]!.body).toBe('{"deviceIds":["cloud-lamp"]}');
  });

  it('replace all addresses that the app has stored', async () => {
    addDevice('lamp');
    addDevice('strip');
    dispatch(clientActions.setClientIP({ localDeviceId: 'strip', connectionIP: '127.0.20.9' }));
    const addresses = [
      { device_id: 'lamp', local: { ip_address: '127.0.20.1' } },
      { device_id: 'strip' }, // no longer has an address
    ];
    fakeCloud.respond.mockResolvedValue({ body: addresses });

    await requestSystemInfo();

    expect(getState().client).toEqual({
      lamp: { localDeviceId: 'lamp', connectionIP: '127.0.20.1' },
      strip: { localDeviceId: 'strip' },
    });
  });

  it('are kept if the cloud’s answer is invalid, with a warning that contains no secrets', async () => {
    addDevice('lamp');
    dispatch(clientActions.setClientIP({ localDeviceId: 'lamp', connectionIP: '127.0.20.1' }));
    fakeCloud.respond.mockResolvedValue({ body: { message: 'secret' } });

    await requestSystemInfo();

    expect(getState().client.lamp?.connectionIP).toBe('127.0.20.1');
    expect(logWarning).toHaveBeenCalledOnce();
    expect(JSON.stringify(logWarning.mock.calls)).not.toContain('secret');
  });

  it('are ignored if they arrive after a logout', async () => {
    addDevice('lamp');
    const addresses = [{ device_id: 'lamp', local: { ip_address: '127.0.20.1' } }];
    fakeCloud.respond.mockResolvedValue({ body: addresses });

    const answer = requestSystemInfo();
    dispatch(accountActions.logout());
    await answer;

    expect(fakeCloud.requests).toHaveLength(1); // so the cloud has reported an address
    expect(getState().client).toEqual({});
  });
});

// The app uses the version to find out whether an update has succeeded.
describe('the firmware version that the cloud reports', () => {
  it.each([
    ['completes an update that has no deadline', { deadline: undefined, updateState: 'INSTALLED' }],
    ['completes an update before its deadline', { deadline: Date.now() + 60_000, updateState: 'INSTALLED' }],
    // When the deadline has passed, the app requests the result from the device itself.
    ['completes no update after its deadline', { deadline: Date.now() - 1, updateState: 'INSTALLING' }],
  ])('%s', (_, { deadline, updateState }) => {
    addDevice('lamp', { updateState: 'INSTALLING', firmwareUpdateRunningUntil: deadline });

    // `requestSystemInfo` leaves out a device that is being updated, so this applies the cloud's answer directly.
    updateDeviceBySystemInfo({ device_id: 'lamp', app_ver: 'V2' });

    expect(getState().devices.lamp?.updateState).toBe(updateState);
  });

  it.each([
    [
      'turns a failed update into a successful one if the version is new',
      { reported: 'V2', stored: { updateState: 'INSTALLED', firmwareVersion: 'V2' } },
    ],
    [
      'changes nothing after a failed update if the versions differ only in upper and lower case',
      { reported: 'v1', stored: { updateState: 'ERROR', firmwareVersion: 'V1' } },
    ],
  ])('%s', async (_, { reported, stored }) => {
    addDevice('lamp', { updateState: 'ERROR', firmwareVersion: 'V1' });
    fakeCloud.respond.mockResolvedValue({ body: [{ device_id: 'lamp', app_ver: reported }] });

    await requestSystemInfo();

    expect(getState().devices.lamp).toMatchObject(stored);
  });
});

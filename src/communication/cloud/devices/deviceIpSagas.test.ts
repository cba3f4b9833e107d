import { beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { type DeviceRecord, deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { clientActions, clientSlice, deviceIpUpdateSignal } from '../../clientSlice';
import { deviceIpSagas, updateDeviceBySystemInfo } from './deviceIpSagas';

const warnS = vi.hoisted(() => vi.fn());
vi.mock('#/core/logging/log', () => ({ logS: () => {}, warnS }));
vi.mock('#/core/environment', async (original) => ({
  ...(await original<typeof import('#/core/environment')>()),
  getApiEndpoint: async () => 'http://cloud',
}));
vi.mock('#/platform/http', () => import('#/core/requests/testing/fakeCloud'));

/*
 * The cloud knows each device's address at home and its firmware version. Requests contain the devices' ids in the
 * cloud, such as "cloud-lamp". The answers contain their local ids, such as "lamp".
 */

beforeEach(() => {
  fakeCloud.reset();
  warnS.mockClear();
  createTestStore([accountSlice, clientSlice, devicesSlice]).runSaga(deviceIpSagas);
  dispatch(accountActions.setAccountToken('account-token'));
});

/** Adds a device that serves requests at home and is registered with the cloud. */
function addDevice(localDeviceId: string, fields: Partial<DeviceRecord> = {}): void {
  const cloudDeviceId = `cloud-${localDeviceId}`;
  const registered = { cloudDeviceId, hardwareRevision: '2', onboardingComplete: true };
  dispatch(deviceActions.addDevice(createColourLamp(localDeviceId, { ...registered, ...fields })));
}

const untilAnswered = () => new Promise((resolve) => setTimeout(resolve));

async function requestSystemInfo(): Promise<void> {
  dispatch(deviceIpUpdateSignal());
  await untilAnswered();
}

describe('the addresses of devices at home', () => {
  it('are requested for all registered devices that serve requests and aren’t being updated', async () => {
    addDevice('lamp');
    addDevice('strip');
    addDevice('first-generation-lamp', { hardwareRevision: '1' }); // this revision serves no requests
    addDevice('unregistered', { cloudDeviceId: undefined });
    addDevice('updating', { updateState: 'INSTALLING' });

    await requestSystemInfo();

    expect(fakeCloud.requests).toHaveLength(1);
    expect(fakeCloud.requests[0]!.body).toBe('{"deviceIds":["cloud-lamp","cloud-strip"]}');
  });

  it('replace the known ones, which are removed if the cloud reports none', async () => {
    addDevice('lamp');
    addDevice('strip');
    dispatch(clientActions.setClientIP({ localDeviceId: 'strip', connectionIP: '127.0.20.9' }));
    fakeCloud.respond.mockResolvedValue({
      body: [{ device_id: 'lamp', local: { ip_address: '127.0.20.1' } }, { device_id: 'strip' }],
    });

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
    expect(warnS).toHaveBeenCalledOnce();
    expect(JSON.stringify(warnS.mock.calls)).not.toContain('secret');
  });

  it('are ignored if they arrive after a logout', async () => {
    addDevice('lamp');
    fakeCloud.respond.mockResolvedValue({
      body: [{ device_id: 'lamp', local: { ip_address: '127.0.20.1' } }],
    });

    dispatch(deviceIpUpdateSignal());
    dispatch(accountActions.logout());
    await untilAnswered();

    expect(fakeCloud.requests).toHaveLength(1); // so the cloud has reported an address
    expect(getState().client).toEqual({});
  });
});

describe('the firmware version that the cloud reports', () => {
  it.each([
    ['ends an update that has no deadline', { deadline: undefined, updateState: 'INSTALLED' }],
    ['ends an update before its deadline', { deadline: Date.now() + 60_000, updateState: 'INSTALLED' }],
    // At the deadline, the app requests the result from the device itself.
    ['does not end an update after its deadline', { deadline: Date.now() - 1, updateState: 'INSTALLING' }],
  ])('%s', (_, { deadline, updateState }) => {
    addDevice('lamp', { updateState: 'INSTALLING', firmwareUpdateRunningUntil: deadline });

    // Called directly, because the app requests nothing about a device that is being updated. Any version ends an update.
    updateDeviceBySystemInfo({ device_id: 'lamp', app_ver: 'V2' });

    expect(getState().devices.lamp?.updateState).toBe(updateState);
  });

  it('turns a failed update into a successful one if the version is new', async () => {
    addDevice('lamp', { updateState: 'ERROR', firmwareVersion: 'V1' });
    fakeCloud.respond.mockResolvedValue({ body: [{ device_id: 'lamp', app_ver: 'V2' }] });

    await requestSystemInfo();

    expect(getState().devices.lamp).toMatchObject({ updateState: 'INSTALLED', firmwareVersion: 'V2' });
  });

  it('changes nothing after a failed update if the versions differ only in upper and lower case', async () => {
    addDevice('lamp', { updateState: 'ERROR', firmwareVersion: 'V1' });
    fakeCloud.respond.mockResolvedValue({ body: [{ device_id: 'lamp', app_ver: 'v1' }] });

    await requestSystemInfo();

    expect(getState().devices.lamp).toMatchObject({ updateState: 'ERROR', firmwareVersion: 'V1' });
  });
});

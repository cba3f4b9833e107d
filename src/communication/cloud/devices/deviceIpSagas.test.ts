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

beforeEach(() => {
  fakeCloud.reset();
  warnS.mockClear();
  createTestStore([accountSlice, clientSlice, devicesSlice]).runSaga(deviceIpSagas);
  dispatch(accountActions.setAccountToken('account-token'));
});

describe('the addresses of devices at home', () => {
  it('are requested for all devices that are registered, have a REST interface and aren’t being updated', async () => {
    addDevice('lamp');
    addDevice('strip');
    addDevice('without-rest', { hardwareRevision: '1' });
    addDevice('unregistered', { cloudDeviceId: undefined });
    addDevice('updating', { updateState: 'INSTALLING' });

    await updateAddresses();

    expect(fakeCloud.requests).toHaveLength(1);
    expect(fakeCloud.requests[0]!.body).toBe('{"deviceIds":["cloud-lamp","cloud-strip"]}');
  });

  it('replace the known addresses, even if the cloud has none', async () => {
    addDevice('lamp');
    addDevice('strip');
    dispatch(clientActions.setClientIP({ localDeviceId: 'strip', connectionIP: '127.0.20.9' }));
    fakeCloud.respond.mockResolvedValue({
      body: [{ device_id: 'lamp', local: { ip_address: '127.0.20.1' } }, { device_id: 'strip' }],
    });

    await updateAddresses();

    expect(getState().client).toEqual({
      lamp: { localDeviceId: 'lamp', connectionIP: '127.0.20.1' },
      strip: { localDeviceId: 'strip' },
    });
  });

  it('are kept if the cloud’s answer is invalid, with a warning that contains no secrets', async () => {
    addDevice('lamp');
    dispatch(clientActions.setClientIP({ localDeviceId: 'lamp', connectionIP: '127.0.20.1' }));
    fakeCloud.respond.mockResolvedValue({ body: { message: 'secret' } });

    await updateAddresses();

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

    expect(fakeCloud.requests).toHaveLength(1);
    expect(getState().client).toEqual({});
  });
});

describe('the firmware version that the cloud reports', () => {
  it.each([
    ['ends an update without a deadline', { deadline: undefined, updateState: 'INSTALLED' }],
    ['ends an update before its deadline', { deadline: Date.now() + 60_000, updateState: 'INSTALLED' }],
    ['does not end an update after its deadline', { deadline: Date.now() - 1, updateState: 'INSTALLING' }],
  ])('%s', (_, { deadline, updateState }) => {
    addDevice('lamp', { updateState: 'INSTALLING', firmwareUpdateRunningUntil: deadline });

    updateDeviceBySystemInfo({ device_id: 'lamp', app_ver: 'V2' });

    expect(getState().devices.lamp?.updateState).toBe(updateState);
  });

  it('turns a failed update into a successful one if it is new', async () => {
    addDevice('lamp', { updateState: 'ERROR', firmwareVersion: 'V1' });
    fakeCloud.respond.mockResolvedValue({ body: [{ device_id: 'lamp', app_ver: 'V2' }] });

    await updateAddresses();

    expect(getState().devices.lamp).toMatchObject({ updateState: 'INSTALLED', firmwareVersion: 'V2' });
  });

  it('leaves a failed update as it is if only its case differs from the old version', async () => {
    addDevice('lamp', { updateState: 'ERROR', firmwareVersion: 'V1' });
    fakeCloud.respond.mockResolvedValue({ body: [{ device_id: 'lamp', app_ver: 'v1' }] });

    await updateAddresses();

    expect(getState().devices.lamp).toMatchObject({ updateState: 'ERROR', firmwareVersion: 'V1' });
  });
});

/** Adds a device with a REST interface that is registered in the cloud. */
function addDevice(localDeviceId: string, fields: Partial<DeviceRecord> = {}) {
  const cloudDeviceId = `cloud-${localDeviceId}`;
  const registered = { cloudDeviceId, hardwareRevision: '2', onboardingComplete: true };
  dispatch(deviceActions.addDevice(createColourLamp(localDeviceId, { ...registered, ...fields })));
}

async function updateAddresses() {
  dispatch(deviceIpUpdateSignal());
  await untilAnswered();
}

async function untilAnswered() {
  await new Promise((resolve) => setTimeout(resolve));
}

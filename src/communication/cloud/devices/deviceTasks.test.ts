import { beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { type DeviceRecord, deviceActions, devicesSlice, removeDeviceSignal } from '#/devices/devicesSlice';
import type { HttpRequest } from '#/platform/http';
import { clientActions, clientSlice, deviceIpUpdateSignal } from '../../clientSlice';
import { registerDevice } from '../registerDevice';
import { settingsSyncSlice } from '../sync/settingsSyncSlice';
import { homeSync } from '../sync/sharedLists';
import { deleteDeviceSagas } from './deleteDeviceSagas';
import { deviceIpSagas, updateDeviceBySystemInfo } from './deviceIpSagas';

const { warnings, cloud } = vi.hoisted(() => ({
  warnings: [] as unknown[][],
  cloud: { requests: [] as HttpRequest[], status: 200, answer: null as unknown, hangsAt: '' },
}));
vi.mock('#/core/logging/log', () => ({
  logS: () => {},
  warnS: (...parts: unknown[]) => warnings.push(parts),
}));
vi.mock('#/core/environment', async (original) => ({
  ...(await original<typeof import('#/core/environment')>()),
  getApiEndpoint: async () => 'http://cloud',
}));
vi.mock('#/platform/http', () => ({
  sendHttp: async (request: HttpRequest) => {
    cloud.requests.push(request);
    if (request.method === cloud.hangsAt) await new Promise(() => {});
    return {
      status: cloud.status,
      headers: {},
      body: new TextEncoder().encode(JSON.stringify(cloud.answer)),
    };
  },
}));

const device = (localDeviceId: string, fields: Partial<DeviceRecord> = {}): DeviceRecord => ({
  localDeviceId,
  cloudDeviceId: `cloud-${localDeviceId}`,
  productId: 'p',
  hardwareRevision: '2',
  onboardingComplete: true,
  ...fields,
});

function startWith(...devices: DeviceRecord[]) {
  const store = createTestStore([accountSlice, clientSlice, devicesSlice, settingsSyncSlice]);
  store.runSaga(deviceIpSagas);
  store.runSaga(deleteDeviceSagas);
  store.dispatch(accountActions.setAccountToken('secret-token'));
  for (const each of devices) store.dispatch(deviceActions.addDevice(each));
  return store;
}
const settle = () => new Promise((resolve) => setTimeout(resolve));

const untilRead = vi.spyOn(homeSync, 'untilRead');

beforeEach(() => {
  untilRead.mockResolvedValue();
  warnings.length = 0;
  Object.assign(cloud, { requests: [], status: 200, answer: null, hangsAt: '' });
});

describe('the addresses of devices at home', () => {
  it('are fetched in one request, and replace the known ones', async () => {
    const store = startWith(
      device('a'),
      device('b'),
      device('old', { hardwareRevision: '1' }),
      device('installing', { updateState: 'INSTALLING' }),
      device('new', { cloudDeviceId: undefined }),
    );
    store.dispatch(clientActions.setClientIP({ localDeviceId: 'b', connectionIP: '127.0.20.9' }));
    cloud.answer = [
      { device_id: 'a', app_ver: 'V1', local: { ip_address: '127.0.20.1' } },
      { device_id: 'b' },
    ];
    store.dispatch(deviceIpUpdateSignal());
    await settle();
    expect(cloud.requests.map(({ body }) => body)).toEqual(['{"deviceIds":["cloud-a","cloud-b"]}']);
    expect(store.getState().client).toEqual({
      a: { localDeviceId: 'a', connectionIP: '127.0.20.1' },
      b: { localDeviceId: 'b' },
    });
  });

  it('are kept if the cloud returns none', async () => {
    const store = startWith(device('a'));
    store.dispatch(clientActions.setClientIP({ localDeviceId: 'a', connectionIP: '127.0.20.1' }));
    cloud.answer = { message: 'secret-token' };
    store.dispatch(deviceIpUpdateSignal());
    await settle();
    expect(store.getState().client.a?.connectionIP).toBe('127.0.20.1');
    expect(warnings).toHaveLength(1);
    expect(JSON.stringify(warnings)).not.toContain('secret');
  });

  it('are ignored if they arrive after a logout', async () => {
    const store = startWith(device('a'));
    cloud.answer = [{ device_id: 'a', local: { ip_address: '127.0.20.1' } }];
    store.dispatch(deviceIpUpdateSignal());
    store.dispatch(accountActions.logout());
    await settle();
    expect(cloud.requests).toHaveLength(1);
    expect(store.getState().client).toEqual({});
  });
});

it.each([
  [undefined, 'INSTALLED'],
  [Date.now() + 10_000, 'INSTALLED'],
  [Date.now() - 1, 'INSTALLING'],
])('an update that may run until %s ends up as %s', (firmwareUpdateRunningUntil, updateState) => {
  const store = startWith(device('a', { updateState: 'INSTALLING', firmwareUpdateRunningUntil }));
  updateDeviceBySystemInfo({ device_id: 'a', app_ver: 'V2' });
  expect(store.getState().devices.a?.updateState).toBe(updateState);
});

it.each([
  ['v1', 'V1', 'ERROR'],
  ['V2', 'V2', 'INSTALLED'],
])('after a failed update, the reported %s is stored as %s (%s)', async (app_ver, version, state) => {
  const store = startWith(device('a', { updateState: 'ERROR', firmwareVersion: 'V1' }));
  cloud.answer = [{ device_id: 'a', app_ver }];
  store.dispatch(deviceIpUpdateSignal());
  await settle();
  expect(store.getState().devices.a).toMatchObject({ updateState: state, firmwareVersion: version });
});

describe('a device that the user removes', () => {
  it('is deleted from the cloud, then from the app', async () => {
    const store = startWith(device('a'), device('b', { cloudDeviceId: undefined }));
    store.dispatch(removeDeviceSignal(device('a')));
    store.dispatch(removeDeviceSignal({ localDeviceId: 'b' }));
    await settle();
    expect(cloud.requests).toMatchObject([{ method: 'DELETE', url: 'http://cloud/device/cloud-a' }]);
    expect(store.getState().devices).toEqual({});
  });

  it('stays if it is set up again during its deletion, and is registered after that', async () => {
    const store = startWith(device('a', { accessToken: 'old' }));
    store.dispatch(removeDeviceSignal(device('a')));
    const again = device('a', { accessToken: 'new', cloudDeviceId: undefined });
    store.dispatch(deviceActions.addDevice(again));
    cloud.answer = { id: 'cloud-a' };
    const registration = registerDevice(again, 'test');
    expect(cloud.requests.map(({ method }) => method)).not.toContain('POST');
    await registration;
    expect(cloud.requests.map(({ method }) => method)).toEqual(['DELETE', 'POST']);
    expect(store.getState().devices.a).toMatchObject({ accessToken: 'new', cloudDeviceId: 'cloud-a' });
  });

  it('is registered with its latest token if it is set up twice during its deletion', async () => {
    const store = startWith(device('a', { accessToken: 'old' }));
    store.dispatch(removeDeviceSignal(device('a')));
    cloud.answer = { id: 'cloud-a' };
    const registrations = ['second', 'third'].map((accessToken) => {
      const again = device('a', { accessToken, cloudDeviceId: undefined });
      store.dispatch(deviceActions.addDevice(again));
      return registerDevice(again, 'test');
    });
    await Promise.all(registrations);
    const posted = cloud.requests.filter(({ method }) => method === 'POST');
    expect(posted.map(({ body }) => JSON.parse(String(body)).accessToken)).toEqual(['third', 'third']);
  });

  it('can be set up again even if the cloud never answers the deletion', async () => {
    vi.useFakeTimers();
    const store = startWith(device('a'));
    Object.assign(cloud, { hangsAt: 'DELETE', answer: { id: 'cloud-a' } });
    store.dispatch(removeDeviceSignal(device('a')));
    const registration = registerDevice(device('a', { cloudDeviceId: undefined }), 'test');
    await vi.advanceTimersByTimeAsync(60_000);
    expect(cloud.requests.map(({ method }) => method)).toEqual(['DELETE', 'POST']);
    await registration;
    vi.useRealTimers();
  });

  it.each([
    ['as soon as the cloud can be reached', false, ['DELETE', 'DELETE', 'DELETE']],
    ['only until it is registered again', true, ['DELETE', 'POST']],
  ])('is deleted %s', async (_, isSetUpAgain, requests) => {
    vi.useFakeTimers();
    const store = startWith(device('a', { accessToken: 'old' }));
    cloud.status = 503;
    store.dispatch(removeDeviceSignal(device('a')));
    await vi.advanceTimersByTimeAsync(isSetUpAgain ? 5_000 : 15_000);
    Object.assign(cloud, { status: 200, answer: { id: 'cloud-a' } });
    const again = device('a', { accessToken: 'new', cloudDeviceId: undefined });
    if (isSetUpAgain) store.dispatch(deviceActions.addDevice(again));
    if (isSetUpAgain) await registerDevice(again, 'test');
    await vi.advanceTimersByTimeAsync(60_000);
    expect(cloud.requests.map(({ method }) => method)).toEqual(requests);
    vi.useRealTimers();
  });

  it.each([
    ['has set it up again', 'cloud-a'],
    ['is just registering it again', undefined],
  ])('is not deleted from the cloud if another phone %s', async (_, cloudDeviceId) => {
    vi.useFakeTimers();
    const store = startWith(device('a'));
    cloud.status = 503;
    untilRead.mockImplementation(async () => {
      store.dispatch(deviceActions.setDevices({ a: device('a', { cloudDeviceId }) }));
    });
    store.dispatch(removeDeviceSignal(device('a')));
    await vi.advanceTimersByTimeAsync(60_000);
    expect(cloud.requests.map(({ method }) => method)).toEqual(['DELETE']);
    vi.useRealTimers();
  });

  it('is deleted from the cloud if its registration ends only after the removal', async () => {
    const fresh = device('a', { cloudDeviceId: undefined });
    const store = startWith(fresh);
    cloud.answer = { id: 'cloud-a' };
    const registration = registerDevice(fresh, 'test');
    store.dispatch(deviceActions.removeDevice(fresh));
    await registration;
    expect(cloud.requests.at(-1)).toMatchObject({ method: 'DELETE', url: 'http://cloud/device/cloud-a' });
  });

  it('is removed from the app even if the cloud refuses, with a warning that contains no secrets', async () => {
    const store = startWith(device('a', { accessToken: 'secret-access' }));
    Object.assign(cloud, { status: 500, answer: { token: 'secret-token' } });
    store.dispatch(removeDeviceSignal(device('a')));
    await settle();
    expect(store.getState().devices).toEqual({});
    expect(warnings).toEqual([
      ['removeDeviceSaga', 'error deleting device from cloud', 'Request failed with status code 500'],
    ]);
  });
});

import { beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import { dispatch, getState } from '#/core/store/storeAccess';
import { clientActions } from '../../clientSlice';
import {
  addDevice,
  letCloudAnswer,
  requestSystemInfo as requestAddresses,
  startWithoutDevices,
} from './testing/requestSystemInfo';

/*
 * The cloud knows each device's address at home. Requests contain the devices' ids in the cloud, such as "cloud-lamp".
 * The answers contain their local ids, such as "lamp".
 */

const logWarning = vi.hoisted(() => vi.fn());
vi.mock('#/core/logging/log', () => ({ logS: () => {}, warnS: logWarning }));
vi.mock('#/core/environment', async (original) => ({
  ...(await original<typeof import('#/core/environment')>()),
  getApiEndpoint: async () => 'http://cloud',
}));
vi.mock('#/platform/http', () => import('#/core/requests/testing/fakeCloud'));

beforeEach(() => {
  logWarning.mockClear();
  startWithoutDevices();
});

const storeAddress = (localDeviceId: string, connectionIP: string) =>
  dispatch(clientActions.setClientIP({ localDeviceId, connectionIP }));
const storedAddresses = () => getState().client;

describe('the addresses of devices at home', () => {
  it('are requested together', async () => {
    addDevice('lamp');
    addDevice('strip');

    await requestAddresses();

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

    await requestAddresses();

    expect(fakeCloud.requests).toHaveLength(1);
    expect(fakeCloud.requests[0]!.body).toBe('{"deviceIds":["cloud-lamp"]}');
  });

  it('replace all addresses that the app has stored', async () => {
    addDevice('lamp');
    addDevice('strip');
    storeAddress('strip', '127.0.20.9');
    letCloudAnswer([
      { device_id: 'lamp', local: { ip_address: '127.0.20.1' } },
      { device_id: 'strip' }, // no longer has an address
    ]);

    await requestAddresses();

    expect(storedAddresses()).toEqual({
      lamp: { localDeviceId: 'lamp', connectionIP: '127.0.20.1' },
      strip: { localDeviceId: 'strip' },
    });
  });

  it('are kept if the cloud’s answer is invalid, with a warning that contains no secrets', async () => {
    addDevice('lamp');
    storeAddress('lamp', '127.0.20.1');
    letCloudAnswer({ message: 'secret' });

    await requestAddresses();

    expect(storedAddresses().lamp?.connectionIP).toBe('127.0.20.1');
    expect(logWarning).toHaveBeenCalledOnce();
    expect(JSON.stringify(logWarning.mock.calls)).not.toContain('secret');
  });

  it('are ignored if they arrive after a logout', async () => {
    addDevice('lamp');
    letCloudAnswer([{ device_id: 'lamp', local: { ip_address: '127.0.20.1' } }]);

    const answer = requestAddresses();
    dispatch(accountActions.logout());
    await answer;

    expect(fakeCloud.requests).toHaveLength(1); // so the cloud has reported an address
    expect(storedAddresses()).toEqual({});
  });
});

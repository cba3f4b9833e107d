import { beforeEach, describe, expect, it, vi } from 'vitest';
import { getState } from '#/core/store/storeAccess';
import { updateDeviceBySystemInfo } from './deviceIpSagas';
import {
  addDevice,
  letCloudAnswer,
  requestSystemInfo,
  startWithoutDevices,
} from './testing/requestSystemInfo';

// The cloud knows which firmware version each device is running. So the app can tell whether an update has succeeded.

vi.mock('#/core/environment', async (original) => ({
  ...(await original<typeof import('#/core/environment')>()),
  getApiEndpoint: async () => 'http://cloud',
}));
vi.mock('#/platform/http', () => import('#/core/requests/testing/fakeCloud'));

beforeEach(startWithoutDevices);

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

  it('turns a failed update into a successful one if the version is new', async () => {
    addDevice('lamp', { updateState: 'ERROR', firmwareVersion: 'V1' });
    letCloudAnswer([{ device_id: 'lamp', app_ver: 'V2' }]);

    await requestSystemInfo();

    expect(getState().devices.lamp).toMatchObject({ updateState: 'INSTALLED', firmwareVersion: 'V2' });
  });

  it('changes nothing after a failed update if the versions differ only in upper and lower case', async () => {
    addDevice('lamp', { updateState: 'ERROR', firmwareVersion: 'V1' });
    letCloudAnswer([{ device_id: 'lamp', app_ver: 'v1' }]);

    await requestSystemInfo();

    expect(getState().devices.lamp).toMatchObject({ updateState: 'ERROR', firmwareVersion: 'V1' });
  });
});

import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice, removeDeviceSignal } from '#/devices/devicesSlice';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { settingsSyncSlice } from '../../sync/settingsSyncSlice';
import { deleteDeviceSagas } from '../deleteDeviceSagas';

export const lamp = createColourLamp('lamp', {
  cloudDeviceId: 'cloud-lamp',
  accessToken: 'first-token',
  onboardingComplete: true,
});

/** Starts an app whose only device is the lamp, which is registered with the cloud. */
export function startWithLampInCloud(): void {
  fakeCloud.reset();
  fakeCloud.respond.mockResolvedValue({ body: { id: 'cloud-lamp' } });
  createTestStore([accountSlice, devicesSlice, settingsSyncSlice]).runSaga(deleteDeviceSagas);
  dispatch(accountActions.setAccountToken('account-token'));
  dispatch(deviceActions.addDevice(lamp));
}

/** Does what happens when the user removes the lamp. */
export const deleteLampFromAppAndCloud = () => void dispatch(removeDeviceSignal(lamp));

/** Returns the app's requests to the cloud, such as "DELETE /device/cloud-lamp". */
export const sentRequests = () =>
  fakeCloud.requests.map(({ method, url }) => `${method} ${url.replace('http://cloud', '')}`);

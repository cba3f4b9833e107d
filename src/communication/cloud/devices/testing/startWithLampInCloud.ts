import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { type DeviceRecord, deviceActions, devicesSlice, removeDeviceSignal } from '#/devices/devicesSlice';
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

/** Removes a device as the user does, which also deletes it from the cloud. */
export const removeAsUser = (device: Pick<DeviceRecord, 'localDeviceId' | 'cloudDeviceId'>) =>
  void dispatch(removeDeviceSignal(device));

/** Returns the methods of the app's requests: "DELETE" deletes the device from the cloud, and "POST" registers it. */
export const sentMethods = () => fakeCloud.requests.map(({ method }) => method);

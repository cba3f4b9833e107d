import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { type DeviceRecord, deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { clientSlice, deviceIpUpdateSignal } from '../../../clientSlice';
import { deviceIpSagas } from '../deviceIpSagas';

/** Starts an app without devices, whose user is logged in. */
export function startWithoutDevices(): void {
  fakeCloud.reset();
  createTestStore([accountSlice, clientSlice, devicesSlice]).runSaga(deviceIpSagas);
  dispatch(accountActions.setAccountToken('account-token'));
}

/** Adds a device that serves requests at home and is registered with the cloud. */
export function addDevice(localDeviceId: string, fields: Partial<DeviceRecord> = {}): void {
  const cloudDeviceId = `cloud-${localDeviceId}`;
  const registered = { cloudDeviceId, hardwareRevision: '2', onboardingComplete: true };
  dispatch(deviceActions.addDevice(createColourLamp(localDeviceId, { ...registered, ...fields })));
}

/** Sets what the cloud answers to the next requests. */
export const letCloudAnswer = (body: unknown) => fakeCloud.respond.mockResolvedValue({ body });

/** Makes the app request the addresses and firmware versions of its devices from the cloud. */
export async function requestSystemInfo(): Promise<void> {
  dispatch(deviceIpUpdateSignal());
  // The simulated cloud answers at once, so the next turn of the event loop is late enough.
  await new Promise((resolve) => setTimeout(resolve));
}

import { getAccountToken } from '#/core/account/accountSlice';
import { dispatch, getState } from '#/core/store/storeAccess';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { updateKnownDevice } from '#/devices/updateKnownDevice';
import { cloudService } from './api/cloudService';
import { untilDeleted } from './devices/deleteInCloud';
import { cloudDeviceIdUpdateSignal } from './sync/syncSignals';

/** Makes the device known to the cloud, and remembers by which id. Without a user there is nothing to do. */
export async function registerDevice(device: DeviceRecord, debugId: string): Promise<void> {
  const token = getAccountToken(getState());
  if (!token) return;
  await untilDeleted(device.localDeviceId);
  if (getAccountToken(getState()) !== token) return;
  const { localDeviceId, name, manufacturerId, productId, accessToken } = device;
  const { id: cloudDeviceId } = await cloudService.addDeviceToSmo(token, {
    name,
    deviceId: localDeviceId,
    manufacturerId,
    productId,
    accessToken,
    debugId,
  });
  if (getAccountToken(getState()) !== token) return;
  updateKnownDevice({ localDeviceId, cloudDeviceId, debugId });
  dispatch(cloudDeviceIdUpdateSignal({ localDeviceId, cloudDeviceId }));
}

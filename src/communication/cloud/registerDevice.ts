import { getAccountToken } from '#/core/account/accountSlice';
import { dispatch, getState } from '#/core/store/storeAccess';
import { type DeviceRecord, getDeviceById } from '#/devices/devicesSlice';
import { updateExistingDevice } from '#/devices/updateExistingDevice';
import { cloudService } from './api/cloudService';
import { afterPendingDeletion, dropRegistration } from './devices/deleteInCloud';
import { cloudDeviceIdUpdateSignal } from './sync/syncSignals';

/** Registers the device in the cloud, and stores the id that it gets there. Does nothing if nobody is logged in. */
export async function registerDevice(device: DeviceRecord, debugId: string): Promise<void> {
  const token = getAccountToken(getState());
  if (!token) return;
  const isStillLoggedIn = () => getAccountToken(getState()) === token;
  const { localDeviceId } = device;
  const cloudDeviceId = await afterPendingDeletion(localDeviceId, async () => {
    if (!isStillLoggedIn()) return undefined;
    // The device may have got a new name or key while this was waiting.
    const current = getDeviceById(localDeviceId)(getState()) ?? device;
    const { name, manufacturerId, productId, accessToken } = current;
    const { id } = await cloudService.addDeviceToSmo(token, {
      name,
      deviceId: localDeviceId,
      manufacturerId,
      productId,
      accessToken,
      debugId,
    });
    if (!isStillLoggedIn()) return undefined;
    updateExistingDevice({
      localDeviceId,
      cloudDeviceId: id,
      debugId: `enableCloudConnectionOnDevice ${debugId}`,
    });
    return id;
  });
  if (!cloudDeviceId) return;
  // The device was removed in the meantime, or its setup was cancelled.
  if (!getDeviceById(localDeviceId)(getState())) return dropRegistration({ localDeviceId, cloudDeviceId });
  dispatch(cloudDeviceIdUpdateSignal({ localDeviceId, cloudDeviceId }));
}

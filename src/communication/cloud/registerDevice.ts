import { getAccountToken } from '#/core/account/accountSlice';
import { dispatch, getState } from '#/core/store/storeAccess';
import { type DeviceRecord, getDeviceById } from '#/devices/devicesSlice';
import { updateKnownDevice } from '#/devices/updateKnownDevice';
import { cloudService } from './api/cloudService';
import { dropRegistration, whileNotDeleted } from './devices/deleteInCloud';
import { cloudDeviceIdUpdateSignal } from './sync/syncSignals';

/** Makes the device known to the cloud, and remembers by which id. Without a user there is nothing to do. */
export async function registerDevice(device: DeviceRecord, debugId: string): Promise<void> {
  const token = getAccountToken(getState());
  if (!token) return;
  const isStillLoggedIn = () => getAccountToken(getState()) === token;
  const { localDeviceId } = device;
  const cloudDeviceId = await whileNotDeleted(localDeviceId, async () => {
    if (!isStillLoggedIn()) return undefined;
    // It may have got another name or key while this waited.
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
    updateKnownDevice({
      localDeviceId,
      cloudDeviceId: id,
      debugId: `enableCloudConnectionOnDevice ${debugId}`,
    });
    return id;
  });
  if (!cloudDeviceId) return;
  // Removed meanwhile, or its set-up was given up.
  if (!getDeviceById(localDeviceId)(getState())) return dropRegistration({ localDeviceId, cloudDeviceId });
  dispatch(cloudDeviceIdUpdateSignal({ localDeviceId, cloudDeviceId }));
}

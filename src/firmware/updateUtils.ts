import { cloudService } from '#/communication/cloud/api/cloudService';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { getAccountToken } from '#/core/account/accountSlice';
import { getState } from '#/core/store/storeAccess';
import { getDeviceById } from '#/devices/devicesSlice';
import { updateExistingDevice } from '#/devices/updateExistingDevice';
import type { UpdateUtils } from './engine/updateInfo';

/** Connects firmware updates with the app's stores and the cloud. */
export const updateUtils: UpdateUtils = {
  getConnection: (localDeviceId) => useConnectionStore.getState().getConnection(localDeviceId),
  updateDevice: updateExistingDevice,
  getDeviceSnapshot: (localDeviceId) => getDeviceById(localDeviceId)(getState()),
  cloudApi: {
    getDeviceState: (cloudDeviceId) =>
      cloudService.getDeviceState(getAccountToken(getState()), cloudDeviceId),
  },
};

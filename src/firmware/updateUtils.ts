import { cloudService } from '#/communication/cloud/api/cloudService';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { getAccountToken } from '#/core/account/accountSlice';
import { getState } from '#/core/store/storeAccess';
import { getDeviceById } from '#/devices/devicesSlice';
import { updateKnownDevice } from '#/devices/updateKnownDevice';
import type { UpdateUtils } from './engine/updateInfo';

/** The app as an update meets it. */
export const updateUtils: UpdateUtils = {
  getConnection: (localDeviceId) => useConnectionStore.getState().getConnection(localDeviceId),
  updateDevice: updateKnownDevice,
  getDeviceSnapshot: (localDeviceId) => getDeviceById(localDeviceId)(getState()),
  cloudApi: {
    getDeviceState: (cloudDeviceId) =>
      cloudService.getDeviceState(getAccountToken(getState()), cloudDeviceId),
  },
};

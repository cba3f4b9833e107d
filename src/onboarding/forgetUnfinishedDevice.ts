import { dropRegistration } from '#/communication/cloud/devices/deleteInCloud';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { dispatch, getState } from '#/core/store/storeAccess';
import { deviceActions, getDeviceById } from '#/devices/devicesSlice';

/** Removes a device from the app and the cloud if its setup was never completed. */
export function forgetUnfinishedDevice(localDeviceId: string): void {
  const device = getDeviceById(localDeviceId)(getState());
  if (!device || device.onboardingComplete) return;
  useConnectionStore.getState().removeConnection(localDeviceId);
  useDeviceStateStore.getState().removeDeviceState(localDeviceId);
  dispatch(deviceActions.removeDeviceWithoutSync(device));
  void dropRegistration(device);
}

import { dropRegistration } from '#/communication/cloud/devices/deleteInCloud';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { dispatch } from '#/core/store/storeAccess';
import { type DeviceRecord, deviceActions } from '#/devices/devicesSlice';

/** The set-up of a device has come to nothing: neither the app nor the cloud keeps it. */
export function forgetUnfinishedDevice(device: DeviceRecord): void {
  useConnectionStore.getState().removeConnection(device.localDeviceId);
  useDeviceStateStore.getState().removeDeviceState(device.localDeviceId);
  dispatch(deviceActions.removeDeviceWithoutSync(device));
  void dropRegistration(device);
}

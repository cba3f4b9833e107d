import { dispatch, getState } from '#/core/store/storeAccess';
import { type DeviceUpdate, deviceActions, getDeviceById } from './devicesSlice';

/** For what a device or the cloud answers: a device that was removed meanwhile stays removed. */
export function updateKnownDevice(update: DeviceUpdate): void {
  if (getDeviceById(update.localDeviceId)(getState())) dispatch(deviceActions.updateDevice(update));
}

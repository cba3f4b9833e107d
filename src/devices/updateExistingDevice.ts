import { SHOULD_AUTOBATCH } from '@reduxjs/toolkit';
import { dispatch, getState } from '#/core/store/storeAccess';
import { type DeviceUpdate, deviceActions, getDeviceById } from './devicesSlice';

/**
 * Stores an update from a device or the cloud, unless the device was removed in the meantime. The store changes at
 * once, but listeners are notified of several updates together, because a home can have many devices.
 */
export function updateExistingDevice(update: DeviceUpdate): void {
  if (!getDeviceById(update.localDeviceId)(getState())) return;
  dispatch({ ...deviceActions.updateDevice(update), meta: { [SHOULD_AUTOBATCH]: true } });
}

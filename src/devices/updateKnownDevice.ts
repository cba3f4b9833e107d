import { SHOULD_AUTOBATCH } from '@reduxjs/toolkit';
import { dispatch, getState } from '#/core/store/storeAccess';
import { type DeviceUpdate, deviceActions, getDeviceById } from './devicesSlice';

/**
 * For what a device or the cloud answers: a device that was removed meanwhile stays removed. The store has
 * it at once; whoever listens hears of the answers of one moment together, since a home may have many.
 */
export function updateKnownDevice(update: DeviceUpdate): void {
  if (!getDeviceById(update.localDeviceId)(getState())) return;
  dispatch({ ...deviceActions.updateDevice(update), meta: { [SHOULD_AUTOBATCH]: true } });
}

import { findLinkAtHome } from '#/communication/connections/connectionRules';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { dispatch, getState } from '#/core/store/storeAccess';
import { deviceActions, getUnfinishedDevices } from '#/devices/devicesSlice';
import { roomActions } from '#/devices/roomsSlice';
import { createDevicePayload } from './createDevicePayload';
import { forgetUnfinishedDevice } from './forgetUnfinishedDevice';
import type { OnboardingContext } from './onboardingContext';

/**
 * Remembers the new device before it gets its keys: from then on nobody else can set it up. Takes the place
 * of those whose set-up never came to its end.
 */
export function saveDevice(context: OnboardingContext): void {
  const record = createDevicePayload(context);
  const { localDeviceId, productId } = record;
  for (const device of getUnfinishedDevices(getState())) {
    // The cloud keeps the id of the same device, which is registered anew.
    const isSame = device.localDeviceId === localDeviceId;
    // One that has come home after all is finished once the phone is free.
    if (!isSame && !findLinkAtHome(device.localDeviceId)) forgetUnfinishedDevice(device);
  }
  // A link from before its reset would pass for the new one.
  useConnectionStore.getState().removeConnection(localDeviceId);
  dispatch(deviceActions.addDevice(record));
  if (context.room)
    dispatch(roomActions.addDeviceToRoom({ id: context.room.id, device: { localDeviceId, productId } }));
}

import { useConnectionStore } from '#/communication/connections/connectionStore';
import { dispatch, getState } from '#/core/store/storeAccess';
import { deviceActions, getAllDevices } from '#/devices/devicesSlice';
import { roomActions } from '#/devices/roomsSlice';
import { createDevicePayload } from './createDevicePayload';
import { forgetUnfinishedDevice } from './forgetUnfinishedDevice';
import type { OnboardingContext } from './onboardingContext';

/** Remembers the new device, and forgets those whose set-up never came to its end. */
export function saveDevice(context: OnboardingContext): void {
  const record = createDevicePayload(context);
  const { localDeviceId, productId } = record;
  for (const device of getAllDevices(getState())) {
    // The cloud keeps the id of the same device, which is registered anew.
    if (!device.onboardingComplete && device.localDeviceId !== localDeviceId) forgetUnfinishedDevice(device);
  }
  // A link from before its reset would pass for the new one.
  useConnectionStore.getState().removeConnection(localDeviceId);
  dispatch(deviceActions.addDevice(record));
  if (context.room)
    dispatch(roomActions.addDeviceToRoom({ id: context.room.id, device: { localDeviceId, productId } }));
}

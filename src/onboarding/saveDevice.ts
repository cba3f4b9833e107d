import { findLinkAtHome } from '#/communication/connections/connectionRules';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import {
  OnboardingProvisioningState,
  onboardingProvisioner,
} from '#/communication/setUp/onboardingProvisioner';
import { homeTime } from '#/core/homeTime';
import { dispatch, getState } from '#/core/store/storeAccess';
import { MS_IN_A_MINUTE } from '#/core/time';
import { type DeviceRecord, deviceActions, getUnfinishedDevices } from '#/devices/devicesSlice';
import { roomActions } from '#/devices/roomsSlice';
import { createDevicePayload } from './createDevicePayload';
import { forgetUnfinishedDevice } from './forgetUnfinishedDevice';
import { isBluetoothOnboarding, type OnboardingContext } from './onboardingContext';

/** So long a device may be on its way: its router is off, or it is put up elsewhere before it is switched on again. */
const WAY_HOME_MS = 24 * 60 * MS_IN_A_MINUTE;

const isOnItsWay = ({ localDeviceId, createdAt = 0 }: DeviceRecord): boolean =>
  homeTime() - createdAt < WAY_HOME_MS || !!findLinkAtHome(localDeviceId);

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
    // One that comes home after all is finished once the phone is free.
    if (!isSame && !isOnItsWay(device)) forgetUnfinishedDevice(device.localDeviceId);
  }
  // A link from before its reset would pass for the new one.
  useConnectionStore.getState().removeConnection(localDeviceId);
  // Over Bluetooth the device itself tells where it is. As soon as it is noted, anybody who announces it is heard.
  if (isBluetoothOnboarding(context))
    onboardingProvisioner
      .setOnboardingDeviceId(localDeviceId)
      .setOnboardingProvisioningState(OnboardingProvisioningState.RUNNING);
  dispatch(deviceActions.addDevice(record));
  if (context.room)
    dispatch(roomActions.addDeviceToRoom({ id: context.room.id, device: { localDeviceId, productId } }));
}

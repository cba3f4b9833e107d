import { findLinkAtHome } from '#/communication/connections/connectionRules';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import {
  OnboardingProvisioningState,
  onboardingProvisioner,
} from '#/communication/setUp/onboardingProvisioner';
import { cloudTime } from '#/core/cloudTime';
import { dispatch, getState } from '#/core/store/storeAccess';
import { MS_IN_A_MINUTE } from '#/core/time';
import { type DeviceRecord, deviceActions, getUnfinishedDevices } from '#/devices/devicesSlice';
import { roomActions } from '#/devices/roomsSlice';
import { createDevicePayload } from './createDevicePayload';
import { forgetUnfinishedDevice } from './forgetUnfinishedDevice';
import { isBluetoothOnboarding, type OnboardingContext } from './onboardingContext';

/**
 * How long a device may take to join the home network. The router may be off, or the device may be installed somewhere
 * else before it is switched on again.
 */
const MAX_JOIN_TIME_MS = 24 * 60 * MS_IN_A_MINUTE;

const mayStillJoin = ({ localDeviceId, createdAt = 0 }: DeviceRecord): boolean =>
  cloudTime() - createdAt < MAX_JOIN_TIME_MS || !!findLinkAtHome(localDeviceId);

/**
 * Stores the new device before it gets its keys, because only an app that has these keys can connect to it afterwards.
 * Also removes earlier devices whose setup was never completed.
 */
export function saveDevice(context: OnboardingContext): void {
  const record = createDevicePayload(context);
  const { localDeviceId, productId } = record;
  for (const device of getUnfinishedDevices(getState())) {
    // If the new device was registered before, it gets the same id in the cloud again, so that id must not be deleted.
    const isSame = device.localDeviceId === localDeviceId;
    // Devices that may still join the home network are kept. Their setup is completed later.
    if (!isSame && !mayStillJoin(device)) forgetUnfinishedDevice(device.localDeviceId);
  }
  // A connection from before the reset would be taken for the new one.
  useConnectionStore.getState().removeConnection(localDeviceId);
  // A device that is set up over Bluetooth reports its own address. Until then, network announcements with its id are
  // ignored. This must come before `addDevice`, or an announcement could be accepted.
  if (isBluetoothOnboarding(context))
    onboardingProvisioner
      .setOnboardingDeviceId(localDeviceId)
      .setOnboardingProvisioningState(OnboardingProvisioningState.RUNNING);
  dispatch(deviceActions.addDevice(record));
  if (context.room)
    dispatch(roomActions.addDeviceToRoom({ id: context.room.id, device: { localDeviceId, productId } }));
}

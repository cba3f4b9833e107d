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
    // The same device keeps its id in the cloud when it is registered again, so it must not be deleted there.
    const isSame = device.localDeviceId === localDeviceId;
    // Devices that may still join the home network are kept. Their setup is completed later.
    if (!isSame && !mayStillJoin(device)) forgetUnfinishedDevice(device.localDeviceId);
  }
  // A connection from before the reset would be taken for the new one.
  useConnectionStore.getState().removeConnection(localDeviceId);
  // Over Bluetooth, the device reports its address itself, so network announcements with its id are ignored until it
  // has been provisioned. Set this state before the record is stored, or an announcement could be accepted first.
  if (isBluetoothOnboarding(context))
    onboardingProvisioner
      .setOnboardingDeviceId(localDeviceId)
      .setOnboardingProvisioningState(OnboardingProvisioningState.RUNNING);
  dispatch(deviceActions.addDevice(record));
  if (context.room)
    dispatch(roomActions.addDeviceToRoom({ id: context.room.id, device: { localDeviceId, productId } }));
}

import { useConnectionStore } from '#/communication/connections/connectionStore';
import { isStillInUse } from '#/communication/managers/isStillInUse';
import { removeDevice } from '#/control/removeDevice';
import { getState } from '#/core/store/storeAccess';
import { type DeviceRecord, getDeviceById } from '#/devices/devicesSlice';
import { isBluetoothOnboarding, type OnboardingContext } from '../onboardingContext';
import type { Step } from './Step';

/** Removes a device from the home if it is being set up again. Throws if the device hasn't been reset. */
export const forgetFormerDevice: Step = async (context, signal) => {
  const { unit_id: localDeviceId } = context.device;
  const former = getDeviceById(localDeviceId)(getState());
  const isOfHome = !!former?.onboardingComplete;
  if (isOfHome && (await isInUse(former, context)))
    throw new Error(`The device ${localDeviceId} is already in use and has not been reset`);
  signal.throwIfAborted();
  // Prevents `removeDevice` from sending a reset. The device has already been reset, and another device may now have
  // its address.
  useConnectionStore.getState().removeConnection(localDeviceId);
  if (isOfHome) removeDevice(former);
};

const isInUse = async (former: DeviceRecord, context: OnboardingContext): Promise<boolean> =>
  isBluetoothOnboarding(context) ? isStillInUse(former) : context.devicesInUse.includes(former.localDeviceId);

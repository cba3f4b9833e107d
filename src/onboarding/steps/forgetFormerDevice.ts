import { useConnectionStore } from '#/communication/connections/connectionStore';
import { isStillInUse } from '#/communication/managers/isStillInUse';
import { removeDevice } from '#/control/removeDevice';
import { getState } from '#/core/store/storeAccess';
import { type DeviceRecord, getDeviceById } from '#/devices/devicesSlice';
import { isBluetoothOnboarding, type OnboardingContext } from '../onboardingContext';
import type { Step } from './Step';

/** A device of the home that is set up again loses its old place there. Fails for one that was never reset. */
export const forgetFormerDevice: Step = async (context, signal) => {
  const { unit_id: localDeviceId } = context.device;
  const former = getDeviceById(localDeviceId)(getState());
  const isOfHome = !!former?.onboardingComplete;
  if (isOfHome && (await isInUse(former, context)))
    throw new Error('The device of this id has not been reset');
  signal.throwIfAborted();
  // Without a link nobody is told to reset: the device is, and something else may have its address.
  useConnectionStore.getState().removeConnection(localDeviceId);
  if (isOfHome) removeDevice(former);
};

const isInUse = async (former: DeviceRecord, context: OnboardingContext): Promise<boolean> =>
  isBluetoothOnboarding(context) ? isStillInUse(former) : context.devicesInUse.includes(former.localDeviceId);

import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { sleep } from '#/core/time';
import { SSID_PREFIX } from '#/devices/ssidPrefix';
import { espIdf } from '#/platform/espIdf';
import { findDeviceNetwork, isNameOf } from '../deviceWifi';
import { leaveDevice } from '../leaveDevice';
import { isBluetoothOnboarding, type OnboardingContext } from '../onboardingContext';
import { onboardingTimes } from '../onboardingTimes';
import type { Step } from './Step';

const BLE_LOOKS = 3;

/** "" when it does not call, or the phone may not or cannot listen. */
async function findOverBluetooth(localDeviceId: string): Promise<string> {
  try {
    await espIdf.create();
    const found = await espIdf.scanBleDevices(SSID_PREFIX);
    return found.find(({ name }) => isNameOf(localDeviceId, name))?.serviceUuid ?? '';
  } catch (error) {
    logger.log('findDeviceAgain', describeFailure(error));
    return '';
  }
}

/**
 * Looks whether the very device that does not come home waits to be set up again: that is how a wrong
 * password ends. Answers the way back to it. The phone stays in its network.
 */
export const findDeviceAgain: Step<Pick<OnboardingContext, 'returnsTo' | 'bleUuid'> | undefined> = async (
  context,
  signal,
) => {
  if (context.skipAP) return undefined;
  const { unit_id: returnsTo } = context.device;
  await leaveDevice(); // while it is connected it does not call
  for (let look = 1; ; look++) {
    const bleUuid = await findOverBluetooth(returnsTo);
    if (bleUuid) return { returnsTo, bleUuid };
    if (look === BLE_LOOKS || !isBluetoothOnboarding(context)) break;
    await sleep(onboardingTimes.deviceCalls);
    signal.throwIfAborted();
  }
  return (await findDeviceNetwork(returnsTo)) ? { returnsTo, bleUuid: '' } : undefined;
};

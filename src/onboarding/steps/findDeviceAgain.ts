import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { sleep } from '#/core/time';
import { SSID_PREFIX } from '#/devices/ssidPrefix';
import { espIdf } from '#/platform/espIdf';
import { findDeviceNetwork, isNameOf } from '../deviceWifi';
import { disconnectNewDevice } from '../disconnectNewDevice';
import { isBluetoothOnboarding, type OnboardingContext } from '../onboardingContext';
import { onboardingTimeouts } from '../onboardingTimeouts';
import type { Step } from './Step';

const MAX_BLE_SCANS = 3;

/** Returns the device's Bluetooth id, or "" if the device isn't found or the scan fails. */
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
 * Checks whether a device that hasn't connected is waiting to be set up again, as it does after a wrong password. If
 * so, resolves to the ids for reconnecting to that device. The phone stays in its Wi-Fi network during the search.
 */
export const findDeviceAgain: Step<
  Pick<OnboardingContext, 'retriedDeviceId' | 'bleUuid'> | undefined
> = async (context, signal) => {
  if (context.skipAP) return undefined;
  const { unit_id: retriedDeviceId } = context.device;
  await disconnectNewDevice(); // it can't be found while it is connected
  for (let scan = 1; ; scan++) {
    const bleUuid = await findOverBluetooth(retriedDeviceId);
    if (bleUuid) return { retriedDeviceId, bleUuid };
    if (scan === MAX_BLE_SCANS || !isBluetoothOnboarding(context)) break;
    await sleep(onboardingTimeouts.searchPause);
    signal.throwIfAborted();
  }
  return (await findDeviceNetwork(retriedDeviceId)) ? { retriedDeviceId, bleUuid: '' } : undefined;
};

import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { getState } from '#/core/store/storeAccess';
import { type DeviceRecord, getDeviceById } from '#/devices/devicesSlice';
import { hasRESTCapability } from '#/devices/hasRESTCapability';
import { SSID_PREFIX } from '#/devices/ssidPrefix';
import { lookUpHost } from '#/platform/network';
import { findLinkAtHome } from '../connections/connectionRules';
import { connectionTimeouts } from '../connectionTimeouts';
import { answersAt, type DeviceAddresses } from './deviceAddresses';

const TAG = 'LocalRestConnectionManager';
const REST_DISCOVERY_MAX_TICKS = 5;

/** A device's host name consists of the brand and the end of its id. */
const hostNameOf = ({ localDeviceId }: DeviceRecord): string =>
  `${SSID_PREFIX}-${localDeviceId.slice(-6)}.local`;

/** Searches for one device at a time. A new search replaces the previous one. */
export function createRestDiscovery(
  connect: (device: DeviceRecord, ipAddress: string) => void,
  { findThroughCloud }: DeviceAddresses,
) {
  let interval: ReturnType<typeof setInterval> | undefined;

  /** Finds the address at which the device can be reached at home, and confirms it with the device itself. */
  async function findAddress(device: DeviceRecord): Promise<string | undefined> {
    try {
      const ipAddress = (await findThroughCloud(device)) ?? (await lookUpHost(hostNameOf(device)));
      logger.log(TAG, 'findAddress', ipAddress);
      return ipAddress && (await answersAt(ipAddress, device)) ? ipAddress : undefined;
    } catch (error) {
      logger.log(TAG, 'findAddress', describeFailure(error));
      return undefined;
    }
  }

  const stop = () => clearInterval(interval);

  function run(localDeviceId: string, reason: string): void {
    logger.log(TAG, 'runRestConnectionDiscoveryInterval', reason);
    const findDevice = () => getDeviceById(localDeviceId)(getState());
    if (!hasRESTCapability(findDevice()?.hardwareRevision)) return;
    // The cloud also reports devices that are already linked. They must not end the search for another device.
    if (findLinkAtHome(localDeviceId)) return;

    stop();
    let ticks = 0;
    const own = setInterval(async () => {
      const device = findDevice();
      if (!device || ticks === REST_DISCOVERY_MAX_TICKS || findLinkAtHome(localDeviceId))
        return clearInterval(own);
      ticks++;
      logger.log(TAG, 'runRestConnectionDiscoveryInterval', ticks);
      const ipAddress = await findAddress(device);
      const current = findDevice();
      if (!ipAddress || !current || findLinkAtHome(localDeviceId)) return;
      clearInterval(own);
      connect(current, ipAddress);
    }, connectionTimeouts.discovery);
    interval = own;
  }

  return { run, stop };
}

import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { getState } from '#/core/store/storeAccess';
import { type DeviceRecord, getDeviceById } from '#/devices/devicesSlice';
import { hasRESTCapability } from '#/devices/hasRESTCapability';
import { SSID_PREFIX } from '#/devices/ssidPrefix';
import { lookUpHost } from '#/platform/network';
import { findLinkAtHome } from '../connections/connectionRules';
import { connectionTimes } from '../connectionTimes';
import { type DeviceAddresses, isAt } from './deviceAddresses';

const TAG = 'LocalRestConnectionManager';
const REST_DISCOVERY_MAX_TICKS = 5;

/** Devices call themselves by the brand and the end of their id. */
const hostNameOf = ({ localDeviceId }: DeviceRecord): string =>
  `${SSID_PREFIX}-${localDeviceId.slice(-6)}.local`;

/** Looks for one device at a time: a new search takes the place of the one before. */
export function createRestDiscovery(
  connect: (device: DeviceRecord, ipAddress: string) => void,
  { findThroughCloud }: DeviceAddresses,
) {
  let interval: ReturnType<typeof setInterval> | undefined;

  /** Where the device can be reached at home, as confirmed by the device itself. */
  async function findAddress(device: DeviceRecord): Promise<string | undefined> {
    try {
      const ipAddress = (await findThroughCloud(device)) ?? (await lookUpHost(hostNameOf(device)));
      logger.log(TAG, 'findAddress', ipAddress);
      return ipAddress && (await isAt(ipAddress, device)) ? ipAddress : undefined;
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
    // The cloud tells of every device again and again: one that is at home must not end another's search.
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
    }, connectionTimes.discovery);
    interval = own;
  }

  return { run, stop };
}

import { getCloudOnly } from '#/core/appSlice';
import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { getState } from '#/core/store/storeAccess';
import { getOnboardingMode } from '#/devices/connectionsSlice';
import { type DeviceRecord, getAllDevices, getDeviceById, UpdateState } from '#/devices/devicesSlice';
import { hasRESTCapability } from '#/devices/hasRESTCapability';
import { isConnectedToWifi } from '#/devices/wifiSlice';
import { getAppState } from '#/platform/appState';
import { ping } from '#/platform/network';
import { ConnectionStatus, ConnectionType } from '../connections/connection';
import { useConnectionStore } from '../connections/connectionStore';
import { connectionTimeouts } from '../connectionTimeouts';
import { mdnsDiscoveryService } from '../discovery/mdnsDiscoveryService';
import { type DeviceAddresses, knownAddressOf } from './deviceAddresses';

const TAG = 'LocalRestConnectionManager';

/**
 * After this many failed attempts to reach a device at home, the app stops trying while the device is connected through
 * the cloud.
 */
const REST_REFRESH_MAX_FAILURES = 15;

const connectionOf = (localDeviceId: string) => useConnectionStore.getState().getConnection(localDeviceId);
const isIdle = () => getOnboardingMode(getState()) === 'idle';

/** Returns the device's current record, if it should still be moved from the cloud to a link at home. */
function findCandidate(localDeviceId: string): DeviceRecord | undefined {
  const state = getState();
  const device = getDeviceById(localDeviceId)(state);
  const isWanted =
    !!device?.onboardingComplete &&
    hasRESTCapability(device.hardwareRevision) &&
    isIdle() &&
    isConnectedToWifi(state) &&
    !getCloudOnly(state) &&
    connectionOf(localDeviceId)?.type === ConnectionType.cloud;
  return isWanted ? device : undefined;
}

/** Reconnects devices at home that are connected through the cloud, as soon as they can be reached at home again. */
export function createHomeReconnector(
  connect: (device: DeviceRecord, ipAddress: string) => void,
  addresses: DeviceAddresses,
) {
  const failures = new Map<string, number>();

  async function tryDevice({ localDeviceId }: DeviceRecord): Promise<void> {
    const known = knownAddressOf(localDeviceId);
    const candidate = findCandidate(localDeviceId);
    if (!known || !candidate?.accessToken) return;
    const isReached = () => connectionOf(localDeviceId)?.status === ConnectionStatus.connected;
    const count = failures.get(localDeviceId) ?? 0;
    if (count >= REST_REFRESH_MAX_FAILURES && isReached()) return;
    let ipAddress: string | undefined;
    try {
      if ((await ping(known, connectionTimeouts.returnEcho)) === null)
        throw new Error(`No answer to a ping at ${known}`);
      ipAddress = await addresses.find(candidate);
      if (!ipAddress) throw new Error(`${localDeviceId} does not answer at any known address`);
    } catch (error) {
      logger.log(TAG, 'in rest refresh', describeFailure(error));
      if (isReached()) failures.set(localDeviceId, count + 1);
      return;
    }
    const device = findCandidate(localDeviceId);
    if (!device || device.updateState === UpdateState.Installing) return;
    logger.log(TAG, 'created from cached');
    connect(device, ipAddress);
  }

  return {
    /** Resets the count of failed attempts. Call this when the device has been connected at home. */
    forgetFailures: (localDeviceId: string) => void failures.delete(localDeviceId),

    check(): void {
      const devices = getAllDevices(getState());
      if (getCloudOnly(getState()) || !isIdle() || getAppState() !== 'active') return;
      // Scan even if all devices are linked. A device may have a new address, or a link may lead to an impostor.
      if (devices.some(({ hardwareRevision }) => hasRESTCapability(hardwareRevision)))
        mdnsDiscoveryService.scanNetworkWithTimeOut(connectionTimeouts.returnScan);
      for (const device of devices) void tryDevice(device);
    },
  };
}

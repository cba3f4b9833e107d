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
import { connectionTimes } from '../connectionTimes';
import { mdnsDiscoveryService } from '../discovery/mdnsDiscoveryService';
import { type DeviceAddresses, knownAddressOf } from './deviceAddresses';

const TAG = 'LocalRestConnectionManager';

/** Failed tries after which a device that the cloud reaches stays there. */
const REST_REFRESH_MAX_FAILURES = 15;

const connectionOf = (localDeviceId: string) => useConnectionStore.getState().getConnection(localDeviceId);
const isIdle = () => getOnboardingMode(getState()) === 'idle';

/** The device as it is now, if it is still to be brought home. */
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

/** Brings devices back from the cloud that can be reached at home where they last were. */
export function createReturnHome(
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
      if ((await ping(known, connectionTimes.returnEcho)) === null) throw new Error('No echo');
      ipAddress = await addresses.find(candidate);
      if (!ipAddress) throw new Error('Nobody answers in its name');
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
    /** The device is at home: it starts anew should it leave again. */
    forgetFailures: (localDeviceId: string) => void failures.delete(localDeviceId),

    check(): void {
      const devices = getAllDevices(getState());
      if (getCloudOnly(getState()) || !isIdle() || getAppState() !== 'active') return;
      // Also with every device linked: one may have a new address, or a stranger may have taken its place.
      if (devices.some(({ hardwareRevision }) => hasRESTCapability(hardwareRevision)))
        mdnsDiscoveryService.scanNetworkWithTimeOut(connectionTimes.returnScan);
      for (const device of devices) void tryDevice(device);
    },
  };
}

import { getState } from '#/core/store/storeAccess';
import { getOnboardingMode } from '#/devices/connectionsSlice';
import { getDeviceById } from '#/devices/devicesSlice';
import { hasRESTCapability } from '#/devices/hasRESTCapability';
import { getNetStateIsInternetReachable } from '#/devices/wifiSlice';
import { getAppState } from '#/platform/appState';
import type { DeviceClient } from '../clients/deviceClient';
import { isMessage } from '../clients/readOutcome';
import { findLinkAtHome } from '../connections/connectionRules';
import { useConnectionStore } from '../connections/connectionStore';
import { getDeviceStateByMessageKey, useDeviceStateStore } from '../connections/deviceStateStore';
import { takeReport } from '../connections/takeReport';
import { connectionTimeouts } from '../connectionTimeouts';
import type { ManagerDependencies } from './managerDependencies';

/** Whether the cloud is connected to the device. Undefined until the cloud has reported that. */
export const isConnectedToCloud = (localDeviceId: string): unknown =>
  getDeviceStateByMessageKey(localDeviceId, 'connected')(useDeviceStateStore.getState());

/**
 * Polls devices that have a REST interface. They report changes only to the cloud, so they are polled while this phone
 * or the device has no connection to the cloud, for example because the router keeps the device off the internet.
 */
export function pollDevices({ channel, cloudApi }: ManagerDependencies): () => void {
  const polling = new Set<DeviceClient>();
  /** Devices whose connection to the cloud has already been looked up. The cloud reports all later changes. */
  const known = new Set<string>();

  async function poll(client: DeviceClient): Promise<void> {
    polling.add(client);
    await client.request();
    polling.delete(client);
  }

  async function readCloudConnection(localDeviceId: string): Promise<void> {
    const cloudDeviceId = getDeviceById(localDeviceId)(getState())?.cloudDeviceId;
    if (!cloudDeviceId || known.has(localDeviceId)) return;
    known.add(localDeviceId);
    const before = isConnectedToCloud(localDeviceId);
    const { data } = await cloudApi().getDeviceState(cloudDeviceId);
    if (
      isMessage(data) &&
      typeof data.connected === 'boolean' &&
      isConnectedToCloud(localDeviceId) === before
    )
      takeReport(localDeviceId, { connected: data.connected });
  }

  /**
   * Makes the next poll look up the devices' connections to the cloud again, because the cloud's reports are lost while
   * the channel is closed. Called when the channel reopens, which also happens after a logout.
   */
  const forget = () => known.clear();
  channel.on('connect', forget);
  const timer = setInterval(() => {
    const state = getState();
    if (getAppState() !== 'active' || getOnboardingMode(state) !== 'idle') return;
    const doesCloudReport = channel.connected && getNetStateIsInternetReachable(state) !== false;
    for (const localDeviceId of Object.keys(useConnectionStore.getState().connections)) {
      const client = findLinkAtHome(localDeviceId);
      if (!client || !hasRESTCapability(client.device.hardwareRevision)) continue;
      if (doesCloudReport) void readCloudConnection(localDeviceId);
      if ((!doesCloudReport || isConnectedToCloud(localDeviceId) === false) && !polling.has(client))
        void poll(client);
    }
  }, connectionTimeouts.stateCheck);
  return () => {
    clearInterval(timer);
    channel.off('connect', forget);
  };
}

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
import { connectionTimes } from '../connectionTimes';
import type { Surroundings } from './surroundings';

/** Whether the cloud hears the device, as far as it has said so. */
export const isHeard = (localDeviceId: string): unknown =>
  getDeviceStateByMessageKey(localDeviceId, 'connected')(useDeviceStateStore.getState());

/**
 * Devices that serve requests tell nobody but the cloud when somebody else has switched them. While
 * it can't pass that on, they are asked how they are; always, if the router keeps them off the internet.
 */
export function askForChanges({ channel, cloudApi }: Surroundings): () => void {
  const asked = new Set<DeviceClient>();
  /** Of these the cloud has said whether it hears them. When that changes, it tells by itself. */
  const known = new Set<string>();

  async function ask(client: DeviceClient): Promise<void> {
    asked.add(client);
    await client.request();
    asked.delete(client);
  }

  async function learn(localDeviceId: string): Promise<void> {
    const cloudDeviceId = getDeviceById(localDeviceId)(getState())?.cloudDeviceId;
    if (!cloudDeviceId || known.has(localDeviceId)) return;
    known.add(localDeviceId);
    const before = isHeard(localDeviceId);
    const { data } = await cloudApi().getDeviceState(cloudDeviceId);
    if (isMessage(data) && typeof data.connected === 'boolean' && isHeard(localDeviceId) === before)
      takeReport(localDeviceId, { connected: data.connected });
  }

  /** What the cloud has said while the channel was down is lost. It opens anew after a logout as well. */
  const forget = () => known.clear();
  channel.on('connect', forget);
  const asking = setInterval(() => {
    const state = getState();
    if (getAppState() !== 'active' || getOnboardingMode(state) !== 'idle') return;
    const doesCloudTell = channel.connected && getNetStateIsInternetReachable(state) !== false;
    for (const localDeviceId of Object.keys(useConnectionStore.getState().connections)) {
      const client = findLinkAtHome(localDeviceId);
      if (!client || !hasRESTCapability(client.device.hardwareRevision)) continue;
      if (doesCloudTell) void learn(localDeviceId);
      if ((!doesCloudTell || isHeard(localDeviceId) === false) && !asked.has(client)) void ask(client);
    }
  }, connectionTimes.stateCheck);
  return () => {
    clearInterval(asking);
    channel.off('connect', forget);
  };
}

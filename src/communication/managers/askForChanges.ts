import { getState } from '#/core/store/storeAccess';
import { getOnboardingMode } from '#/devices/connectionsSlice';
import { hasRESTCapability } from '#/devices/hasRESTCapability';
import { getNetStateIsInternetReachable } from '#/devices/wifiSlice';
import { getAppState } from '#/platform/appState';
import type { DeviceClient } from '../clients/deviceClient';
import { findLinkAtHome } from '../connections/connectionRules';
import { useConnectionStore } from '../connections/connectionStore';
import { connectionTimes } from '../connectionTimes';
import type { CloudChannel } from './surroundings';

/**
 * Devices that serve requests tell nobody but the cloud when somebody else has switched them. While
 * it can't pass that on, they are asked how they are.
 */
export function askForChanges(channel: CloudChannel): () => void {
  const asked = new Set<DeviceClient>();

  async function ask(client: DeviceClient): Promise<void> {
    asked.add(client);
    await client.request();
    asked.delete(client);
  }

  const asking = setInterval(() => {
    const state = getState();
    const doesCloudTell = channel.connected && getNetStateIsInternetReachable(state) !== false;
    if (doesCloudTell || getAppState() !== 'active' || getOnboardingMode(state) !== 'idle') return;
    for (const localDeviceId of Object.keys(useConnectionStore.getState().connections)) {
      const client = findLinkAtHome(localDeviceId);
      if (client && hasRESTCapability(client.device.hardwareRevision) && !asked.has(client)) void ask(client);
    }
  }, connectionTimes.stateCheck);
  return () => clearInterval(asking);
}

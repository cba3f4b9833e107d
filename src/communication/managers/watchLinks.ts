import { getAppState } from '#/platform/appState';
import { ping } from '#/platform/network';
import type { DeviceClient } from '../clients/deviceClient';
import type { Connection } from '../connections/connection';
import { findLinkAtHome } from '../connections/connectionRules';
import { useConnectionStore } from '../connections/connectionStore';
import { connectionTimes } from '../connectionTimes';

const MAX_MISSED_ECHOES = 2;

/**
 * A device without power says nothing, and while the cloud is away nobody else tells. One that
 * misses two echoes in a row has to answer a ping.
 */
export function watchLinks(): () => void {
  const missed = new WeakMap<DeviceClient, number>();

  async function check({ localDeviceId, ipAddress }: Connection): Promise<void> {
    const client = findLinkAtHome(localDeviceId);
    if (!client || !ipAddress) return;
    const echo = await ping(ipAddress, connectionTimes.linkEcho);
    const count = echo === null ? (missed.get(client) ?? 0) + 1 : 0;
    missed.set(client, count);
    if (count >= MAX_MISSED_ECHOES && !client.isPinging) void client.ping();
  }

  const watching = setInterval(() => {
    if (getAppState() !== 'active') return;
    for (const connection of Object.values(useConnectionStore.getState().connections))
      check(connection).catch(() => {}); // without its phone the app can tell nothing
  }, connectionTimes.linkCheck);
  return () => clearInterval(watching);
}

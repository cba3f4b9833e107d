import { getAppState } from '#/platform/appState';
import { ping } from '#/platform/network';
import type { DeviceClient } from '../clients/deviceClient';
import type { Connection } from '../connections/connection';
import { findLinkAtHome } from '../connections/connectionRules';
import { useConnectionStore } from '../connections/connectionStore';
import { connectionTimeouts } from '../connectionTimeouts';

const MAX_MISSED_ECHOES = 2;

/**
 * Detects devices that have lost power, which nothing else does while the cloud is down. The IP addresses of all linked
 * devices are pinged regularly. If a device misses two of these pings in a row, a ping is sent over the link itself. If
 * the device doesn't answer that either, the link is closed.
 */
export function startHeartbeat(): () => void {
  const missed = new WeakMap<DeviceClient, number>();

  async function check({ localDeviceId, ipAddress }: Connection): Promise<void> {
    const client = findLinkAtHome(localDeviceId);
    if (!client || !ipAddress) return;
    const echo = await ping(ipAddress, connectionTimeouts.linkEcho);
    const count = echo === null ? (missed.get(client) ?? 0) + 1 : 0;
    missed.set(client, count);
    if (count >= MAX_MISSED_ECHOES && !client.isPinging) void client.ping();
  }

  const watching = setInterval(() => {
    if (getAppState() !== 'active') return;
    for (const connection of Object.values(useConnectionStore.getState().connections))
      check(connection).catch(() => {}); // nothing can be checked without a connection to the phone
  }, connectionTimeouts.linkCheck);
  return () => clearInterval(watching);
}

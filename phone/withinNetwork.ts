import { fetchFromHome } from './fetchFromHome.ts';
import { type ReachableAnswer, reachablePath } from './homeRequests.ts';
import type { Hosts } from './hosts.ts';
import { canReachHome, type NetworkSettings } from './network.ts';

/** Private, link-local and broadcast addresses. */
const PRIVATE = /^(10|127\.255|169\.254|172\.(1[6-9]|2\d|3[01])|192\.168|255)\./;

interface NetworkAccess {
  /** The simulated home's `controlUrl`. */
  home: string | null;
  getNetwork(): NetworkSettings;
}

/**
 * Limits `hosts` to what the phone's current network can reach. Mobile data leads to the internet, but not to devices
 * at home. Without a network, nothing can be reached.
 */
export function withinNetwork(hosts: Hosts, { home, getNetwork }: NetworkAccess): Hosts {
  async function isUnreachable(address: string): Promise<boolean> {
    if (canReachHome(getNetwork())) return false;
    if (getNetwork().type === 'none' || PRIVATE.test(address)) return true;
    return home !== null && (await fetchFromHome<ReachableAnswer>(home, reachablePath(address))).isDevice;
  }
  return {
    async lookUp(name) {
      const address = await hosts.lookUp(name);
      return address && (await isUnreachable(address)) ? null : address;
    },
    async reach(name) {
      const address = await hosts.reach(name);
      if (await isUnreachable(address))
        throw new Error(`Cannot reach ${name} through the phone's current network`);
      return address;
    },
    canReceiveFrom: (address) => canReachHome(getNetwork()) && hosts.canReceiveFrom(address),
  };
}

import { lookup } from 'node:dns/promises';
import { isIPv4 } from 'node:net';
import { DEVICE_ADDRESS } from './homeRequests.ts';
import type { Mdns } from './mdns.ts';

/** A new device's own Wi-Fi network, to which all of the app's traffic is bound during the device's setup. */
export interface BoundNetwork {
  /** The device's loopback address, or null once the device has closed its network. */
  deviceAddress: string | null;
}

export const isLoopback = (address: string): boolean => isIPv4(address) && address.startsWith('127.');

export interface Hosts {
  /** Returns a host's IPv4 address, or null if it is unknown. */
  lookUp(name: string): Promise<string | null>;
  /** Returns the address to send to. Throws if this phone can't reach the host. */
  reach(name: string): Promise<string>;
  canReceiveFrom(address: string): boolean;
}

/**
 * Resolves hosts and decides which of them the phone can reach. A phone on a loopback address uses no DNS server and
 * sends nothing off this machine. In a device's own network, only that device can be reached.
 */
export function createHosts(
  phoneAddress: string,
  mdns: Mdns,
  getBoundNetwork: () => BoundNetwork | null,
): Hosts {
  const isOnLoopback = isLoopback(phoneAddress);

  async function lookUp(name: string): Promise<string | null> {
    if (isIPv4(name)) return name;
    if (getBoundNetwork()) return null;
    if (/\.local\.?$/i.test(name)) return mdns.lookUp(name.replace(/\.$/, ''));
    if (isOnLoopback) return name.toLowerCase() === 'localhost' ? '127.0.0.1' : null;
    const found = await lookup(name, { family: 4 }).catch(() => null); // any failure means that the host is unknown
    return found?.address ?? null;
  }

  return {
    lookUp,
    canReceiveFrom(address) {
      const boundNetwork = getBoundNetwork();
      return !boundNetwork || address === boundNetwork.deviceAddress;
    },
    async reach(name) {
      const boundNetwork = getBoundNetwork();
      if (boundNetwork) {
        if (name === DEVICE_ADDRESS && boundNetwork.deviceAddress) return boundNetwork.deviceAddress;
        throw new Error(`Cannot reach ${name} from the device's own Wi-Fi network`);
      }
      const address = await lookUp(name);
      if (!address) throw new Error(`The host "${name}" is unknown`);
      if (isOnLoopback && !isLoopback(address))
        throw new Error(`Cannot reach ${address} from the loopback address ${phoneAddress}`);
      return address;
    },
  };
}

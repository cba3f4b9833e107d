import { lookup } from 'node:dns/promises';
import { isIPv4 } from 'node:net';
import { DEVICE_ADDRESS } from './homeQuestions.ts';
import type { Mdns } from './mdns.ts';

/** The app's traffic is bound to a device's own network. */
export interface Away {
  /** The loopback address of the device; null once it has closed its network. */
  deviceAddress: string | null;
}

export const isLoopback = (address: string): boolean => isIPv4(address) && address.startsWith('127.');

export interface Hosts {
  /** IPv4 address of a host, or null when nobody knows it. */
  lookUp(name: string): Promise<string | null>;
  /** The address to send to; fails when this phone has no way there. */
  reach(name: string): Promise<string>;
  /** Whether what comes from this address finds its way to the app. */
  hears(address: string): boolean;
}

/**
 * Names and ways of the phone's network. A phone that lives on loopback knows nothing
 * outside: it asks no name server and sends nothing off the machine. Away from home, in a
 * device's own network, there is that device and nothing else.
 */
export function createHosts(phoneAddress: string, mdns: Mdns, getAway: () => Away | null): Hosts {
  const isOnLoopback = isLoopback(phoneAddress);

  async function lookUp(name: string): Promise<string | null> {
    if (isIPv4(name)) return name;
    if (getAway()) return null;
    if (/\.local\.?$/i.test(name)) return mdns.lookUp(name.replace(/\.$/, ''));
    if (isOnLoopback) return name.toLowerCase() === 'localhost' ? '127.0.0.1' : null;
    const found = await lookup(name, { family: 4 }).catch(() => null); // no address is the answer, whatever the reason
    return found?.address ?? null;
  }

  return {
    lookUp,
    hears(address) {
      const away = getAway();
      return !away || address === away.deviceAddress;
    },
    async reach(name) {
      const away = getAway();
      if (away) {
        if (name === DEVICE_ADDRESS && away.deviceAddress) return away.deviceAddress;
        throw new Error(`There is no way to ${name} from the device's network`);
      }
      const address = await lookUp(name);
      if (!address) throw new Error(`The host "${name}" is unknown`);
      if (isOnLoopback && !isLoopback(address)) throw new Error(`There is no way to ${address}`);
      return address;
    },
  };
}

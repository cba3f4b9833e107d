import { askHome } from './askHome.ts';
import { type ReachableAnswer, reachablePath } from './homeQuestions.ts';
import type { Hosts } from './hosts.ts';

/** Whatever lies behind a router or is said to everybody in a network. */
const PRIVATE = /^(10|127\.255|169\.254|172\.(1[6-9]|2\d|3[01])|192\.168|255)\./;

interface MobileDataOptions {
  /** Control address of the simulated home. */
  home: string | null;
  isOn(): boolean;
}

/** The same hosts, but for a phone on mobile data: that has the internet, and no way to or from a device at home. */
export function withMobileData(hosts: Hosts, { home, isOn }: MobileDataOptions): Hosts {
  async function isHidden(address: string): Promise<boolean> {
    if (!isOn()) return false;
    if (PRIVATE.test(address)) return true;
    return home !== null && (await askHome<ReachableAnswer>(home, reachablePath(address))).isDevice;
  }
  return {
    async lookUp(name) {
      const address = await hosts.lookUp(name);
      return address && (await isHidden(address)) ? null : address;
    },
    async reach(name) {
      const address = await hosts.reach(name);
      if (await isHidden(address)) throw new Error(`There is no way to ${name} on mobile data`);
      return address;
    },
    hears: (address) => !isOn() && hosts.hears(address),
  };
}

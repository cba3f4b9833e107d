import { askHome } from './askHome.ts';
import { type ReachableAnswer, reachablePath } from './homeQuestions.ts';
import type { Hosts } from './hosts.ts';
import { leadsHome, type NetworkSettings } from './network.ts';

/** Whatever lies behind a router or is said to everybody in a network. */
const PRIVATE = /^(10|127\.255|169\.254|172\.(1[6-9]|2\d|3[01])|192\.168|255)\./;

interface Place {
  /** Control address of the simulated home. */
  home: string | null;
  getNetwork(): NetworkSettings;
}

/**
 * The same hosts, as far as the phone's network leads: on mobile data it has the internet, and no way to or from a
 * device at home; without a network there is nobody.
 */
export function withinNetwork(hosts: Hosts, { home, getNetwork }: Place): Hosts {
  async function isHidden(address: string): Promise<boolean> {
    if (leadsHome(getNetwork())) return false;
    if (getNetwork().type === 'none' || PRIVATE.test(address)) return true;
    return home !== null && (await askHome<ReachableAnswer>(home, reachablePath(address))).isDevice;
  }
  return {
    async lookUp(name) {
      const address = await hosts.lookUp(name);
      return address && (await isHidden(address)) ? null : address;
    },
    async reach(name) {
      const address = await hosts.reach(name);
      if (await isHidden(address)) throw new Error(`There is no way to ${name} from here`);
      return address;
    },
    hears: (address) => leadsHome(getNetwork()) && hosts.hears(address),
  };
}

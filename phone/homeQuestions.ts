/**
 * What a phone asks of a simulated home.
 *
 * On loopback every address answers by itself, so whether a device can be reached is known
 * only to the home. The phone asks its control address (`startPhone({ home })`, such as
 * "http://127.0.30.1:3099"):
 *
 *     GET <control address>/reachable/<host>
 *
 * `<host>` is an IPv4 address or a host name, encoded for a path. The home answers
 *
 *     200 application/json  {"reachable": true}
 *
 * with true for a device or cloud that is on the network and false for one that was taken
 * off it, and for a host that it does not know. It answers after the delay that a
 * real device would take; the phone gives up after the caller's own limit.
 */
export interface ReachableAnswer {
  reachable: boolean;
}

export const reachablePath = (host: string): string => `/reachable/${encodeURIComponent(host)}`;

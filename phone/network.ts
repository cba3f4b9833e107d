import { networkInterfaces } from 'node:os';
import type { NetworkState } from './calls.ts';
import { isLoopback } from './hosts.ts';

/** The network as the phone reports it; settings that may change while it runs. */
export interface NetworkSettings extends NetworkState {
  wifiName: string | null;
  /** Whether the phone leaves a device's own network by itself once the app needs it no longer. */
  returnsHome: boolean;
  hasBluetooth: boolean;
}

/** A phone at home is in its Wi-Fi, whatever its machine hangs on. */
export function readNetwork(address: string): NetworkSettings {
  return { ...readConnection(address), returnsHome: true, hasBluetooth: true };
}

/** Whether it leads to the devices at home. */
export const leadsHome = ({ type }: NetworkState): boolean => type !== 'cellular' && type !== 'none';

type Connection = NetworkState & Pick<NetworkSettings, 'wifiName'>;

const NOWHERE: Connection = {
  type: 'none',
  isConnected: false,
  isInternetReachable: false,
  ipAddress: null,
  subnet: null,
  wifiName: null,
};

/** The internet, but no address that anybody at home could see. */
const MOBILE_DATA: Connection = {
  ...NOWHERE,
  type: 'cellular',
  isConnected: true,
  isInternetReachable: true,
};

function readConnection(address: string): Connection {
  const entries = Object.values(networkInterfaces()).flatMap((found) => found ?? []);
  const subnet = isLoopback(address)
    ? '255.0.0.0'
    : entries.find((entry) => entry.address === address)?.netmask;
  if (!subnet) return NOWHERE;
  return {
    type: 'wifi',
    isConnected: true,
    isInternetReachable: true,
    ipAddress: address,
    subnet,
    wifiName: 'Home',
  };
}

const TYPES = ['wifi', 'cellular', 'ethernet', 'none', 'unknown'];
const isText = (value: unknown) => value === null || typeof value === 'string';
const isFlag = (value: unknown) => typeof value === 'boolean';

const CHECKS: { [K in keyof NetworkSettings]: (value: unknown) => boolean } = {
  type: (value) => TYPES.includes(value as string),
  isConnected: isFlag,
  isInternetReachable: isFlag,
  ipAddress: isText,
  subnet: isText,
  wifiName: isText,
  returnsHome: isFlag,
  hasBluetooth: isFlag,
};

/** Reads a change that came from outside; fails on a name or value that means nothing. */
export function parseNetworkChange(input: unknown): Partial<NetworkSettings> {
  for (const [name, value] of Object.entries(input ?? {})) {
    if (!Object.hasOwn(CHECKS, name) || !CHECKS[name as keyof NetworkSettings](value))
      throw new Error(`The network has no "${name}" that could be ${JSON.stringify(value)}`);
  }
  return input as Partial<NetworkSettings>;
}

/**
 * Another kind of network takes along what only held in the last one, and brings its own, unless the change says
 * otherwise.
 */
export function changeNetwork(
  before: NetworkSettings,
  change: Partial<NetworkSettings>,
  address: string,
): NetworkSettings {
  const { type = before.type } = change;
  return { ...before, ...(type !== before.type && connectTo(type, address)), ...change };
}

function connectTo(type: NetworkState['type'], address: string) {
  if (type === 'none') return NOWHERE;
  return type === 'cellular' ? MOBILE_DATA : readConnection(address);
}

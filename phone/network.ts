import { networkInterfaces } from 'node:os';
import type { NetworkState } from './calls.ts';
import { isLoopback } from './hosts.ts';

/** The phone's network, and settings that can change while the phone runs. */
export interface NetworkSettings extends NetworkState {
  wifiName: string | null;
  /** Whether the phone automatically leaves a device's own network once the app no longer needs it. */
  returnsHome: boolean;
  hasBluetooth: boolean;
}

/** Returns the network of a phone at home. Its type is Wi-Fi, even if this machine uses a cable. */
export function readNetwork(address: string): NetworkSettings {
  return { ...readConnection(address), returnsHome: true, hasBluetooth: true };
}

export const canReachHome = ({ type }: NetworkState): boolean => type !== 'cellular' && type !== 'none';

type Connection = NetworkState & Pick<NetworkSettings, 'wifiName'>;

const DISCONNECTED: Connection = {
  type: 'none',
  isConnected: false,
  isInternetReachable: false,
  ipAddress: null,
  subnet: null,
  wifiName: null,
};

/** Mobile data has internet access, but no address in the home network. */
const MOBILE_DATA: Connection = {
  ...DISCONNECTED,
  type: 'cellular',
  isConnected: true,
  isInternetReachable: true,
};

function readConnection(address: string): Connection {
  const entries = Object.values(networkInterfaces()).flatMap((found) => found ?? []);
  const subnet = isLoopback(address)
    ? '255.0.0.0'
    : entries.find((entry) => entry.address === address)?.netmask;
  if (!subnet) return DISCONNECTED;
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

/** Throws if a name or value is invalid. */
export function parseNetworkChange(input: unknown): Partial<NetworkSettings> {
  for (const [name, value] of Object.entries(input ?? {})) {
    if (!Object.hasOwn(CHECKS, name) || !CHECKS[name as keyof NetworkSettings](value))
      throw new Error(`Cannot set the network's "${name}" to ${JSON.stringify(value)}`);
  }
  return input as Partial<NetworkSettings>;
}

/**
 * Applies a change of the network settings. If the type changes, the other fields of the `Connection` get the defaults
 * of the new type, unless the change also sets them.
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
  if (type === 'none') return DISCONNECTED;
  return type === 'cellular' ? MOBILE_DATA : readConnection(address);
}

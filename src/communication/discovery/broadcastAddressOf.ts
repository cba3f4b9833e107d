import type { StoreState } from '#/core/store/storeAccess';
import { getNetState } from '#/devices/wifiSlice';

const toNumber = (address: string): number =>
  address.split('.').reduce((number, part) => number * 256 + Number(part), 0);

const toText = (number: number): string => [24, 16, 8, 0].map((shift) => (number >>> shift) & 0xff).join('.');

/** Returns the address that reaches every host in a subnet. */
export function broadcastAddressOf(address: string, mask: string): string {
  // Some phones report a mask that covers only their own address. A common home network is assumed instead.
  const usable = mask === '255.255.255.255' ? '255.255.255.0' : mask;
  return toText(toNumber(address) | ~toNumber(usable));
}

/**
 * Returns the broadcast address of the phone's Wi-Fi. Undefined if the phone isn't on Wi-Fi, or if the subnet has room
 * for only two hosts.
 */
export function getBroadcastAddress(state: Pick<StoreState, 'wifi'>): string | undefined {
  const { type, ipAddress, subnet } = getNetState(state) ?? {};
  if (type !== 'wifi' || !ipAddress || !subnet || subnet === '255.255.255.254') return undefined;
  return broadcastAddressOf(ipAddress, subnet);
}

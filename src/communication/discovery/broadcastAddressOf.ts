import type { StoreState } from '#/core/store/storeAccess';
import { getNetState } from '#/devices/wifiSlice';

const toNumber = (address: string): number =>
  address.split('.').reduce((number, part) => number * 256 + Number(part), 0);

const toText = (number: number): string => [24, 16, 8, 0].map((shift) => (number >>> shift) & 0xff).join('.');

/** The address that reaches every host of a subnet. */
export function broadcastAddressOf(address: string, mask: string): string {
  // Some phones report their own address alone as the subnet.
  const usable = mask === '255.255.255.255' ? '255.255.255.0' : mask;
  return toText(toNumber(address) | ~toNumber(usable));
}

/** Reaches everybody in the phone's Wi-Fi; undefined away from one, or where only two hosts fit in. */
export function getBroadcastAddress(state: Pick<StoreState, 'wifi'>): string | undefined {
  const { type, ipAddress, subnet } = getNetState(state) ?? {};
  if (type !== 'wifi' || !ipAddress || !subnet || subnet === '255.255.255.254') return undefined;
  return broadcastAddressOf(ipAddress, subnet);
}

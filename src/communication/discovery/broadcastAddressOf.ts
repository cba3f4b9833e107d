const toNumber = (address: string): number =>
  address.split('.').reduce((number, part) => number * 256 + Number(part), 0);

const toText = (number: number): string => [24, 16, 8, 0].map((shift) => (number >>> shift) & 0xff).join('.');

/** The address that reaches every host of a subnet. */
export function broadcastAddressOf(address: string, mask: string): string {
  // Some phones report their own address alone as the subnet.
  const usable = mask === '255.255.255.255' ? '255.255.255.0' : mask;
  return toText(toNumber(address) | ~toNumber(usable));
}

/*
 * Checks the broadcast address through getBroadcastAddress, so both the conditions on the network
 * and the bit arithmetic are covered.
 */
import { expect, it } from 'vitest';
import { getBroadcastAddress } from './broadcastAddressOf';

// The phone has the address 192.168.5.23. The subnet mask says how much of it is the address of the network.
it.each([
  ['ends with 255 in a common home network', { subnet: '255.255.255.0', expected: '192.168.5.255' }],
  ['is the last address of a larger network', { subnet: '255.255.252.0', expected: '192.168.7.255' }],
  [
    'is that of a common home network if the phone reports a mask for only its own address',
    { subnet: '255.255.255.255', expected: '192.168.5.255' },
  ],
  [
    'is missing if the network has room for only two hosts',
    { subnet: '255.255.255.254', expected: undefined },
  ],
  [
    'is missing if the phone is not on Wi-Fi',
    { type: 'cellular', subnet: '255.255.255.0', expected: undefined },
  ],
] as const)('the broadcast address %s', (_, { expected, ...network }) => {
  // The row's own values come last, so the `type` of the cellular row replaces "wifi".
  const netState = { type: 'wifi', ipAddress: '192.168.5.23', ...network } as const;

  expect(getBroadcastAddress({ wifi: { ssid: '', password: '', netState } })).toBe(expected);
});

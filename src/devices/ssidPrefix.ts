/** The prefix of the devices' own Wi-Fi networks, Bluetooth names and host names. */
export const SSID_PREFIX = 'TOVRA';

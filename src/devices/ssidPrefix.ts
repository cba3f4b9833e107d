/** How the names of the maker's own Wi-Fi networks, Bluetooth devices and host names begin. */
export const SSID_PREFIX = 'TOVRA';

/**
 * Requests from a phone to the simulated home.
 *
 * On loopback, every address answers a ping, and there is no Wi-Fi or Bluetooth. So the home reports what the phone can
 * reach. It responds with JSON at its control address, such as "http://127.0.30.1:3099" (`startPhone({ home })`).
 */
export const homeEndpoints = {
  /** GET `/reachable/<IPv4 address or host name>`. Returns a `ReachableAnswer`. */
  reachable: '/reachable',
  /** GET. Returns a `NearbyNetwork[]`. */
  networks: '/air/networks',
  /** POST with a `JoinRequest`. Returns a `JoinAnswer`. */
  join: '/air/join',
  /** GET. Returns a `NearbyDevice[]`. */
  bluetooth: '/air/bluetooth',
} as const;

export interface ReachableAnswer {
  /** Whether the host answers. False for unknown hosts, and while a device or the cloud is disconnected or frozen. */
  reachable: boolean;
  /** Whether the host is a device. Devices can't be reached from outside the home. */
  isDevice: boolean;
}

export const reachablePath = (host: string): string =>
  `${homeEndpoints.reachable}/${encodeURIComponent(host)}`;

export interface NearbyNetwork {
  ssid: string;
  level: number;
  /** The loopback address to which `DEVICE_ADDRESS` leads in a new device's own network. Null for other networks. */
  deviceAddress: string | null;
}

/** The address of a new device in its own Wi-Fi network. It is the same for all devices. */
export const DEVICE_ADDRESS = '10.42.42.10';

export interface JoinRequest {
  ssid: string;
  password: string;
}

export interface JoinAnswer {
  isRightPassword: boolean;
}

/** A device that waits for a connection over Bluetooth. */
export interface NearbyDevice {
  name: string;
  serviceUuid: string;
  /** The address of the TCP connection that is used in place of Bluetooth. It carries `BluetoothRequest`s. */
  address: string;
  port: number;
}

/** Sent by the phone as one line of JSON. A wrong proof of possession results in an error. */
export type BluetoothRequest = { id: number; proof: string } & (
  | { ask: 'data'; endpoint: string; text: string }
  | { ask: 'networks' }
  | { ask: 'provision'; ssid: string; password: string }
);

/** A message from the device, sent as one line of JSON. `provisioning` is an event, not the answer to a request. */
export type BluetoothAnswer =
  { id: number; answer: unknown } | { id: number; error: string } | { provisioning: number };

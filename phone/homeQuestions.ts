/**
 * Requests from a phone to the simulated home.
 *
 * On loopback, every address answers a ping, and there is no Wi-Fi or Bluetooth. So the phone asks the home's control
 * address (`startPhone({ home })`, such as "http://127.0.30.1:3099"), which answers in JSON.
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
  /**
   * Whether the host answers. False while the device or the cloud is frozen, and for hosts that the home does not know.
   */
  reachable: boolean;
  /** Whether the host is a device. Devices can't be reached from outside the home. */
  isDevice: boolean;
}

export const reachablePath = (host: string): string =>
  `${homeEndpoints.reachable}/${encodeURIComponent(host)}`;

export interface NearbyNetwork {
  ssid: string;
  level: number;
  /** In a device's own network, the loopback address that stands for `DEVICE_ADDRESS`. Null in all other networks. */
  deviceAddress: string | null;
}

/** The address that every device has in its own network. */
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

/** Sent by the phone, as one line of JSON each. A wrong proof of possession results in an error. */
export type BluetoothRequest = { id: number; proof: string } & (
  | { ask: 'data'; endpoint: string; text: string }
  | { ask: 'networks' }
  | { ask: 'provision'; ssid: string; password: string }
);

/** Sent by the device, as one line of JSON each. `provisioning` is an event and answers no request. */
export type BluetoothAnswer =
  { id: number; answer: unknown } | { id: number; error: string } | { provisioning: number };

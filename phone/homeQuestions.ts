/**
 * What a phone asks of a simulated home.
 *
 * On loopback every address answers by itself, and there is no air that carries Wi-Fi or
 * Bluetooth. So the phone asks the home's control address (`startPhone({ home })`, such as
 * "http://127.0.30.1:3099"), which answers in JSON.
 */
export const questions = {
  /** GET, with an IPv4 address or a host name behind it: `ReachableAnswer`. */
  reachable: '/reachable',
  /** GET: `AirNetwork[]`. */
  networks: '/air/networks',
  /** POST `JoinRequest`: `JoinAnswer`. */
  join: '/air/join',
  /** GET: `AirDevice[]`. */
  bluetooth: '/air/bluetooth',
} as const;

export interface ReachableAnswer {
  /** False also for what is frozen, and for a host that the home does not know. */
  reachable: boolean;
  /** Whether it is a device, to which no way leads from outside. */
  isDevice: boolean;
}

export const reachablePath = (host: string): string => `${questions.reachable}/${encodeURIComponent(host)}`;

export interface AirNetwork {
  ssid: string;
  level: number;
  /** In a device's own network: the loopback address that stands for `DEVICE_ADDRESS`. */
  deviceAddress: string | null;
}

/** The address of every device in the network that it opens itself. */
export const DEVICE_ADDRESS = '10.42.42.10';

export interface JoinRequest {
  ssid: string;
  password: string;
}

export interface JoinAnswer {
  isRightPassword: boolean;
}

/** A device that waits for a connection over Bluetooth. */
export interface AirDevice {
  name: string;
  serviceUuid: string;
  /** Where a TCP connection stands for the one over Bluetooth; it carries `BluetoothRequest`s. */
  address: string;
  port: number;
}

/** One line of JSON each, from the phone. A wrong proof of possession is answered with an error. */
export type BluetoothRequest = { id: number; proof: string } & (
  | { ask: 'data'; endpoint: string; text: string }
  | { ask: 'networks' }
  | { ask: 'provision'; ssid: string; password: string }
);

/** One line of JSON each, from the device; `provisioning` comes by itself. */
export type BluetoothAnswer =
  { id: number; answer: unknown } | { id: number; error: string } | { provisioning: number };

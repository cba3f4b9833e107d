import { EventEmitter } from 'node:events';

export type DeviceState = Record<string, unknown>;

/** A request to one of a device's own REST paths, carried there by the cloud. */
export interface RestRequest {
  path: string;
  method: string;
  data?: unknown;
}

/** A device as the cloud sees it over the device's own line (its broker connection). */
export interface LinkedDevice {
  /** The device's own id, the same that its local links use. */
  readonly deviceId: string;
  readonly productId: string;
  readonly address: string;
  readonly firmwareVersion: string;
  /** What it was given when it was set up; the token proves whose device it is. */
  readonly record: { readonly accessToken: string };
  /** Whether the line to the cloud stands. */
  readonly connected: boolean;
  readonly state: DeviceState;
  /**
   * Carries out a message and answers as the device answers: {type: "success"}, {type: "pong"},
   * {type: "error", error} … A state write is {type: "request"} with the keys to set. Rejects when
   * the line is down or the device is silent.
   */
  command(message: Record<string, unknown>): Promise<Record<string, unknown>>;
  /** Carries out a request to the device's local REST interface. */
  rest(request: RestRequest): Promise<{ status: number; body: unknown }>;
}

interface LinkEvents {
  /** The device's line to the cloud came up or broke. */
  connected: [device: LinkedDevice, connected: boolean];
  /** The device reports these keys of its state. */
  state: [device: LinkedDevice, state: DeviceState];
}

/** Every device that has a line to the cloud, and what it reports over it. */
export class DeviceLinks extends EventEmitter<LinkEvents> {
  #devices = new Map<string, LinkedDevice>();

  add(device: LinkedDevice): void {
    this.#devices.set(device.deviceId, device);
  }

  remove(deviceId: string): void {
    this.#devices.delete(deviceId);
  }

  get(deviceId: string): LinkedDevice | undefined {
    return this.#devices.get(deviceId);
  }

  all(): LinkedDevice[] {
    return [...this.#devices.values()];
  }
}

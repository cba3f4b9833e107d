import { EventEmitter } from 'node:events';

export type DeviceState = Record<string, unknown>;

/** A request that the cloud passes on to a REST path of the device. */
export interface RestRequest {
  path: string;
  method: string;
  data?: unknown;
}

/** A device as the cloud sees it. The device itself opens the connection to the cloud. */
export interface LinkedDevice {
  /** The device's own id, which its local links use as well. */
  readonly deviceId: string;
  readonly productId: string;
  readonly address: string;
  readonly firmwareVersion: string;
  /** Contains the access token that the device got during setup. It shows which account the device belongs to. */
  readonly record: { readonly accessToken: string };
  readonly connected: boolean;
  readonly state: DeviceState;
  /**
   * Sends a message to the device. Rejects if the device is disconnected or doesn't answer.
   * Answers are {type: "success"}, {type: "pong"}, {type: "error", error} and others.
   * To change the state, send {type: "request"} with the new values.
   */
  command(message: Record<string, unknown>): Promise<Record<string, unknown>>;
  rest(request: RestRequest): Promise<{ status: number; body: unknown }>;
}

interface LinkEvents {
  connected: [device: LinkedDevice, connected: boolean];
  /** Emitted when a device reports changes of its state. */
  state: [device: LinkedDevice, state: DeviceState];
}

/** All devices that can connect to the cloud. */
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

import type { DeviceRecord, UpdateState } from '#/devices/devicesSlice';
import type { DeviceMessage, SendOptions } from '../messages/deviceMessage';
import type { RequestConfig } from '../messages/requestConfig';
import type { Route } from '../orders/route';
import type { DisconnectOptions } from './disconnectReason';

export interface FirmwareUpdateOutcome {
  updateState: UpdateState;
}

/** An answer or the failure that came in its place. */
export interface Outcome<T = unknown> {
  data?: T;
  error?: unknown;
}

/**
 * The live link to one device, whatever its route. Callers need not know which one it is: failures
 * of `send`, `request` and `ping` are dealt with inside.
 */
export interface DeviceClient extends Route {
  /** The record as it was when the client was made. */
  readonly device: DeviceRecord;
  /** The encrypted link waits for the answer to a ping; a new ping would start the wait anew. */
  readonly isPinging?: boolean;
  /** The encrypted link tells every change, but has said nothing for a moment. */
  readonly isSilent?: boolean;
  /** State writes show in the app at once. Completes when the message is handed over, with the answer of a dedicated path. */
  send(message: DeviceMessage, options?: SendOptions): Promise<unknown>;
  /** Asks for the whole state, which arrives as an event. */
  request(): Promise<void>;
  /** Checks that the device answers; one that does not is disconnected. */
  ping(): Promise<void>;
  disconnect(options?: DisconnectOptions): void;
  /** Waits for the next success; a handler that still waits is called first. */
  onSuccess(handler: () => void): void;
  /** Waits for the next error; a handler that still waits is forgotten. */
  onError(handler: (error: unknown) => void): void;
  /** Waits for the next number of free routine slots, which is no success of its own. */
  onSlotCount(handler: () => void): void;
  readDataFromSpecificEndpoint(config: RequestConfig): Promise<unknown>;
  /** Absent when the outcome only shows once the device is back. */
  updateFW(imageUrl: string): Promise<FirmwareUpdateOutcome | undefined>;
  /** The encrypted link has none. */
  getSystemInfoLegacy?(): Promise<Outcome | undefined>;
  /** Epoch milliseconds, 0 before the first command. */
  getLatestSendCommandTimeStamp(): number;
  getCreationTime(): number;
  /** Takes a device's answer; `force` makes any answer a state. */
  handleStateResponse(answer: DeviceMessage, force?: boolean): void;
  /**
   * Called by the connection store once no record holds the client: what was sent still leaves,
   * then it ends without a word.
   */
  release(): void;
}

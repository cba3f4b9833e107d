import type { DeviceRecord, UpdateState } from '#/devices/devicesSlice';
import type { DeviceMessage, SendOptions } from '../messages/deviceMessage';
import type { RequestConfig } from '../messages/requestConfig';
import type { Route } from '../pendingCommands/route';
import type { DisconnectOptions } from './disconnectReason';

export interface FirmwareUpdateOutcome {
  updateState: UpdateState;
}

/** An answer, or the error that occurred instead. */
export interface Outcome<T = unknown> {
  data?: T;
  error?: unknown;
}

/** The live link to one device, over any route. `send`, `request` and `ping` handle their own failures. */
export interface DeviceClient extends Route {
  /** The device's record from when the client was created. */
  readonly device: DeviceRecord;
  /**
   * Whether a ping is still unanswered. Don't ping again until then, because that would restart the timeout and delay
   * the detection of a lost link. Only the encrypted link has this.
   */
  readonly isPinging?: boolean;
  /**
   * Whether nothing has arrived for a second. Only the encrypted link has this. Devices report every change over it, so
   * silence after a change means that the link may have stalled.
   */
  readonly isSilent?: boolean;
  /**
   * Sends a message, and shows the new state at once. Over HTTP, resolves after the answer, otherwise after sending. If
   * the message has to wait, resolves immediately. With `httpRequestConfig`, resolves to the device's answer.
   */
  send(message: DeviceMessage, options?: SendOptions): Promise<unknown>;
  /** Requests the device's whole state, which arrives as an event. */
  request(): Promise<void>;
  /** Checks whether the device answers, and disconnects it if it doesn't. */
  ping(): Promise<void>;
  disconnect(options?: DisconnectOptions): void;
  /**
   * Calls the handler after the next successful command. A previous handler that is still waiting is called at once.
   */
  onSuccess(handler: () => void): void;
  /** Calls the handler after the next error. A previous handler that is still waiting is dropped. */
  onError(handler: (error: unknown) => void): void;
  /** Calls the handler after the next report of free routine slots. Such a report doesn't trigger `onSuccess`. */
  onSlotCount(handler: () => void): void;
  readDataFromSpecificEndpoint(config: RequestConfig): Promise<unknown>;
  /** Updates the firmware. Resolves to undefined if the outcome is known only after the device has reconnected. */
  updateFW(imageUrl: string): Promise<FirmwareUpdateOutcome | undefined>;
  /** Missing for the encrypted link. */
  getSystemInfoLegacy?(): Promise<Outcome | undefined>;
  /** In epoch milliseconds, or 0 before the first command. */
  getLatestSendCommandTimeStamp(): number;
  getCreationTime(): number;
  /** Handles a message from the device. With `force`, any message counts as a state. */
  handleStateResponse(answer: DeviceMessage, force?: boolean): void;
  /**
   * Call this when no connection record contains the client any more. The client still sends what it has begun to send,
   * and then closes the link without reporting that.
   */
  release(): void;
}

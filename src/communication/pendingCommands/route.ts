import type { DeviceMessage, SendOptions } from '../messages/deviceMessage';

/**
 * "taken" means that the device accepted the message, "refused" that it received but didn't accept it, and "lost" that
 * the message may not have arrived.
 */
export type DeliveryOutcome = 'taken' | 'refused' | 'lost';

export interface Delivery {
  readonly message: DeviceMessage;
  readonly options?: SendOptions;
  /** Called with the device's answer. Missing for retries, because nobody waits for their answer any more. */
  onAnswer?(answer: unknown): void;
  /**
   * Returns the part of the message that is still wanted, or nothing if it has expired or later commands have replaced
   * all of it.
   */
  getRest(): DeviceMessage | undefined;
  /** Returns the device's answer without values that pending commands are about to change. */
  dropStaleValues(answer: DeviceMessage): DeviceMessage;
}

/** A way to send messages to a device: its own connection, or a request for a whole group. */
export interface Route {
  readonly keepsOrder?: boolean;
  /** Resolves as soon as the message has arrived or can't arrive any more. */
  deliver(delivery: Delivery): Promise<DeliveryOutcome>;
  /** Requests the device's whole state. */
  request?(): Promise<void>;
}

import type { DeviceMessage, SendOptions } from '../messages/deviceMessage';

/** "refused" where the device has heard of it and not said that it took it, "lost" where nobody knows even that. */
export type DeliveryOutcome = 'taken' | 'refused' | 'lost';

/** One message on its way. */
export interface Delivery {
  readonly message: DeviceMessage;
  readonly options?: SendOptions;
  /** Hands the device's answer to whoever waits for it; a message that goes out again answers nobody. */
  takeAnswer?(answer: unknown): void;
  /** What of the message is still wanted; nothing once later orders have replaced all of it, or it is too old. */
  getRest(): DeviceMessage | undefined;
  /** What of the device's answer is worth showing. */
  getNews(answer: DeviceMessage): DeviceMessage;
}

/** A way to a device: over a link, or in one request for a whole group. */
export interface Route {
  /** Messages arrive in the order in which they left. */
  readonly keepsOrder?: boolean;
  /** Completes as soon as the message cannot arrive any more, or has. */
  carry(delivery: Delivery): Promise<DeliveryOutcome>;
  /** Asks the device for its whole state. */
  request?(): Promise<void>;
}

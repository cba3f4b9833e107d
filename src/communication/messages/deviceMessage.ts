import type { RequestConfig } from './requestConfig';

/** A message to a device or from it. */
export type DeviceMessage = Record<string, unknown>;

export interface SendOptions {
  /**
   * How long a lamp takes to reach the new state, in milliseconds. By default, the lamp decides. Only the encrypted
   * link sends this.
   */
  transitionTime?: number;
  /** Shows the new state in the app, but sends nothing. Only the encrypted link supports this. */
  isOptimisticOnly?: boolean;
  /**
   * Ignores a failed state write: the device's state isn't checked afterwards, and the local REST client neither logs
   * the failure nor pings the device.
   */
  disableOnErrorDisconnection?: boolean;
  /** Writes to this path of the device instead of sending a command. */
  httpRequestConfig?: RequestConfig;
  /** Doesn't change the live state when writing to a path. */
  ignoreStateSetterFlag?: boolean;
}

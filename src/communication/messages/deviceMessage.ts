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
   * Ignores failed state writes: the device's state isn't requested afterwards. For a device with a REST interface at
   * home, the failure isn't logged either, and the device isn't pinged.
   */
  disableOnErrorDisconnection?: boolean;
  /** Writes to this path of the device instead of sending a command. */
  httpRequestConfig?: RequestConfig;
  /** Leaves the live state unchanged when `httpRequestConfig` is used. */
  ignoreStateSetterFlag?: boolean;
}

import type { RequestConfig } from './requestConfig';

/** A message to a device or from it. */
export type DeviceMessage = Record<string, unknown>;

export interface SendOptions {
  /** Milliseconds in which a lamp reaches the new state; 0 counts. Only the encrypted link carries it. */
  transitionTime?: number;
  /** Show the new state in the app, but send nothing. Only the encrypted link knows it. */
  isOptimisticOnly?: boolean;
  /** A failed state write over the local REST interface neither tests the device nor is logged. */
  disableOnErrorDisconnection?: boolean;
  /** Write to this path of the device instead of sending a command. */
  httpRequestConfig?: RequestConfig;
  /** Leave the live state alone when writing to a path. */
  ignoreStateSetterFlag?: boolean;
}

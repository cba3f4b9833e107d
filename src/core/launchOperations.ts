/**
 * What the launch asks of the connections and of the firmware updates, which put their newest functions
 * in here themselves. An operation that nobody offers does nothing.
 */
export interface LaunchOperations {
  /** Opens or refreshes the cloud connections of all devices. */
  initiateCloudConnections(): Promise<unknown>;
  /** Registers devices with the cloud that it does not know yet. */
  enableCloudConnectionOnAllDevices(): Promise<unknown>;
  /** Finds out which devices have newer firmware. */
  fetchLatestUpdates(): Promise<unknown>;
}

export const launchOperations: Partial<LaunchOperations> = {};

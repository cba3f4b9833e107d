import type { HomeClock } from './clock.ts';
import type { Cloud } from './cloud/cloud.ts';
import type { SimulatedDevice } from './devices/simulatedDevice.ts';
import type { NewDevice } from './household.ts';
import type { Household } from './householdRecords.ts';
import type { WifiNetworks } from './wireless/wifiNetworks.ts';

export interface Home {
  readonly household: Household;
  readonly cloud: Cloud;
  readonly devices: readonly SimulatedDevice[];
  readonly clock: HomeClock;
  readonly wifiNetworks: WifiNetworks;
  /**
   * The URL of the server that controls the home. The command line sends its commands there, and phones use it to find
   * out which hosts, networks and devices are in reach.
   */
  readonly controlUrl: string;
  /** Throws if there is no such device. */
  device(nameOrId: string): SimulatedDevice;
  /** Adds a device that is already set up and connected. */
  addDevice(device: NewDevice): Promise<SimulatedDevice>;
  /** Adds a device that has to be set up. `level` is the signal strength of its own Wi-Fi network, in dBm. */
  unpack(device: NewDevice & { level?: number }): Promise<SimulatedDevice>;
  close(): Promise<void>;
}

import type { HomeClock } from './clock.ts';
import type { Cloud } from './cloud/cloud.ts';
import type { SimulatedDevice } from './devices/simulatedDevice.ts';
import type { NewDevice } from './household.ts';
import type { Household } from './householdRecords.ts';

export interface Home {
  readonly household: Household;
  readonly cloud: Cloud;
  readonly devices: readonly SimulatedDevice[];
  readonly clock: HomeClock;
  /** Where the phone asks who can be reached, and the command line steers the home. */
  readonly controlUrl: string;
  /** A device by its name or id. */
  device(nameOrId: string): SimulatedDevice;
  /** Another device comes into the home, set up and switched on. */
  addDevice(device: NewDevice): Promise<SimulatedDevice>;
  close(): Promise<void>;
}

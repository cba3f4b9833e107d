import type { Air } from './air/air.ts';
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
  readonly air: Air;
  /** Where phones ask who can be reached and what is in the air, and the command line steers the home. */
  readonly controlUrl: string;
  /** A device by its name or id. */
  device(nameOrId: string): SimulatedDevice;
  /** Another device comes into the home, set up and switched on. */
  addDevice(device: NewDevice): Promise<SimulatedDevice>;
  /** A device comes out of its box and waits to be set up; `level` says how strongly phones hear it, in dBm. */
  unpack(device: NewDevice & { level?: number }): Promise<SimulatedDevice>;
  close(): Promise<void>;
}

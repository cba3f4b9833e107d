import { createContext, useContext } from 'react';

interface Vacuum {
  localDeviceId: string;
  deviceName: string;
  productId: string;
  /** Whether the joystick is shown. */
  remote?: boolean;
  setRemote?(remote: boolean): void;
}

export const VacuumContext = createContext<Vacuum>({ localDeviceId: '', deviceName: '', productId: '' });

/** Returns the robot vacuum whose screen is open. */
export const useVacuum = (): Vacuum => useContext(VacuumContext);

interface VacuumGroup {
  entityId: string;
  /** The product id of the first member. */
  productId: string;
}

export const VacuumCleanerGroupContext = createContext<VacuumGroup>({ entityId: '', productId: '' });

/** Returns the group of robot vacuums whose screen is open. */
export const useVacuumCleanerGroup = (): VacuumGroup => useContext(VacuumCleanerGroupContext);

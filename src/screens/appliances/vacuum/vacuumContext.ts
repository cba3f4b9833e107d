import { createContext, useContext } from 'react';

interface Vacuum {
  localDeviceId: string;
  deviceName: string;
  productId: string;
  /** Whether the pad to steer it by hand is shown. */
  remote?: boolean;
  setRemote?(remote: boolean): void;
}

export const VacuumContext = createContext<Vacuum>({ localDeviceId: '', deviceName: '', productId: '' });

/** The robot vacuum whose screen is open. */
export const useVacuum = (): Vacuum => useContext(VacuumContext);

interface VacuumGroup {
  entityId: string;
  /** Of the first member. */
  productId: string;
}

export const VacuumCleanerGroupContext = createContext<VacuumGroup>({ entityId: '', productId: '' });

/** The group of robot vacuums whose screen is open. */
export const useVacuumCleanerGroup = (): VacuumGroup => useContext(VacuumCleanerGroupContext);

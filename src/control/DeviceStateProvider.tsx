/*
 * Makes the device operations available to the components below it, and runs a routine worker
 * while it is mounted.
 */
import { type PropsWithChildren, useEffect } from 'react';
import { deviceOperations } from './deviceOperations';
import { DeviceSetValueContext, DeviceStateContext } from './deviceStateContext';
import { RoutineQueueWorker } from './routines/RoutineQueueWorker';

/** Also keeps the routines on the devices up to date. */
export function DeviceStateProvider({ children }: PropsWithChildren) {
  useEffect(() => {
    const worker = new RoutineQueueWorker();
    // Without this, each new mount would leave another worker running beside the old one.
    return () => worker.stop();
  }, []);
  return (
    <DeviceStateContext value={deviceOperations}>
      <DeviceSetValueContext value={deviceOperations.setValue}>{children}</DeviceSetValueContext>
    </DeviceStateContext>
  );
}

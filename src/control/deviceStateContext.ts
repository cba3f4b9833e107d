import { createContext, useContext, useMemo } from 'react';
import type { DeviceOperations } from './deviceOperations';

/** The default for controls outside the provider. */
const noOperations: DeviceOperations = {
  setValue: async () => undefined,
  sendCommand: () => undefined,
  sendReset: () => {},
  fetchState: () => {},
  getValueByEndpoint: async () => '',
};

export const DeviceStateContext = createContext(noOperations);
/** A separate context for the many controls that only write values. */
export const DeviceSetValueContext = createContext(noOperations.setValue);

export const useDevicesState = (): DeviceOperations => useContext(DeviceStateContext);

export type CommandState = Pick<DeviceOperations, 'sendCommand' | 'sendReset' | 'fetchState'>;

export function useCommandState(): CommandState {
  const { sendCommand, sendReset, fetchState } = useDevicesState();
  return useMemo(() => ({ sendCommand, sendReset, fetchState }), [sendCommand, sendReset, fetchState]);
}

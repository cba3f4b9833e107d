import { createContext, useContext, useMemo } from 'react';
import type { DeviceOperations } from './deviceOperations';

/** Reaches no device. */
const standBy: DeviceOperations = {
  setValue: async () => undefined,
  sendCommand: () => undefined,
  sendReset: () => {},
  fetchState: () => {},
  getValueByEndpoint: async () => '',
};

export const DeviceStateContext = createContext(standBy);
/** For the many controls that only write. */
export const DeviceSetValueContext = createContext(standBy.setValue);

export const useDevicesState = (): DeviceOperations => useContext(DeviceStateContext);

export type CommandState = Pick<DeviceOperations, 'sendCommand' | 'sendReset' | 'fetchState'>;

export function useCommandState(): CommandState {
  const { sendCommand, sendReset, fetchState } = useDevicesState();
  return useMemo(() => ({ sendCommand, sendReset, fetchState }), [sendCommand, sendReset, fetchState]);
}

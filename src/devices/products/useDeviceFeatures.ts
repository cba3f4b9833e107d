import { useMemo } from 'react';
import { useSelector } from 'react-redux';
import type { DeviceRecord } from '../devicesSlice';
import { getDeviceConfig } from './deviceConfigSlice';
import { isSupportedBy, supportsFeature } from './features';

export const useDeviceFeatures = (localDeviceId: string | undefined, traitId: string): boolean =>
  useSelector(isSupportedBy(localDeviceId, traitId));

/** Returns the devices that have the trait. */
export function useDevicesFeatureFilter(
  devices: readonly DeviceRecord[] | undefined,
  traitId: string,
): DeviceRecord[] {
  const configs = useSelector(getDeviceConfig);
  return useMemo(
    () => (devices ?? []).filter((device) => supportsFeature(device, configs, traitId)),
    [devices, configs, traitId],
  );
}

/** Whether there are any devices, and all of them have the trait. */
export function useDeviceGroupFeatures(
  devices: readonly DeviceRecord[] | undefined,
  traitId: string,
): boolean {
  const configs = useSelector(getDeviceConfig);
  return !!devices?.length && devices.every((device) => supportsFeature(device, configs, traitId));
}

import { useMemo } from 'react';
import { useSelector } from 'react-redux';
import type { StoreState } from '#/core/store/storeAccess';
import { type DeviceRecord, getDeviceById } from '../devicesSlice';
import { getDeviceConfig, getDeviceConfigById } from './deviceConfigSlice';
import { getMessageKey, isSupportedBy, supportsFeature } from './traits';

export const useDeviceFeatures = (localDeviceId: string | undefined, traitId: string): boolean =>
  useSelector(isSupportedBy(localDeviceId, traitId));

/** Those of the devices that offer the trait. */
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

/** Whether there are devices and every one offers the trait. */
export function useDeviceGroupFeatures(
  devices: readonly DeviceRecord[] | undefined,
  traitId: string,
): boolean {
  const configs = useSelector(getDeviceConfig);
  return !!devices?.length && devices.every((device) => supportsFeature(device, configs, traitId));
}

/** The key of a trait in the device's messages; "" when its product has none. */
export function useDeviceStateMessageKey(localDeviceId: string | undefined, traitId: string): string {
  const config = useSelector((state: StoreState) =>
    getDeviceConfigById(getDeviceById(localDeviceId)(state)?.productId)(state),
  );
  return getMessageKey(config, traitId);
}

import { useMemo } from 'react';
import { useSelector } from 'react-redux';
import { ownEntry } from '#/core/ownEntry';
import type { DeviceRef } from '#/devices/deviceRef';
import { getDeviceConfig } from '#/devices/products/deviceConfigSlice';
import { isSuccessDeviceConfig } from '#/devices/products/productConfig';
import { getMutualDetailWidgetsConfigs } from './getMutualDetailWidgetsConfigs';

/** Returns the widget that controls all these devices together. Devices without a configuration are ignored. */
export function useMutualWidgets(devices: readonly DeviceRef[] | undefined) {
  const configs = useSelector(getDeviceConfig);
  return useMemo(
    () =>
      getMutualDetailWidgetsConfigs(
        devices?.map(({ productId }) => ownEntry(configs, productId)).filter(isSuccessDeviceConfig),
      ),
    [devices, configs],
  );
}

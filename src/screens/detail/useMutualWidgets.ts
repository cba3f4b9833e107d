import { useMemo } from 'react';
import { useSelector } from 'react-redux';
import { ownEntry } from '#/core/ownEntry';
import type { DeviceRef } from '#/devices/deviceRef';
import { getDeviceConfig } from '#/devices/products/deviceConfigSlice';
import { isSuccessDeviceConfig } from '#/devices/products/productConfig';
import { getMutualDetailWidgetsConfigs } from './getMutualDetailWidgetsConfigs';

/** The widget that controls all these devices together; those without a configuration have no say in it. */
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

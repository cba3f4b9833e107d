import { getState } from '#/core/store/storeAccess';
import { getDeviceById } from '#/devices/devicesSlice';
import { DeviceOrders } from '../orders/DeviceOrders';
import { useConnectionStore } from './connectionStore';
import { findLink } from './findLink';

const orders = new Map<string, DeviceOrders>();

/** The orders of one device, the same over all its links. */
export function ordersOf(localDeviceId: string): DeviceOrders {
  const known = orders.get(localDeviceId);
  if (known) return known;
  const added = new DeviceOrders(
    () => findLink(localDeviceId)?.client,
    () => getDeviceById(localDeviceId)(getState())?.productId,
  );
  orders.set(localDeviceId, added);
  return added;
}

// Whoever gets the device next asks anew.
useConnectionStore.subscribe(({ connections }, { connections: before }) => {
  for (const localDeviceId of Object.keys(before))
    if (!Object.hasOwn(connections, localDeviceId)) orders.delete(localDeviceId);
});

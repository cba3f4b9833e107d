import { useDeviceStateSelector } from '#/control/useDeviceState';
import { StatusTraitId } from '#/devices/products/traitIds';

/** Returns the power state that a device reports, "on" or "off". Some devices report it inside an object. */
export function usePower(localDeviceId: string, traitId: string = StatusTraitId): unknown {
  const value = useDeviceStateSelector(localDeviceId, traitId);
  return value !== null && typeof value === 'object' && 'status' in value ? value.status : value;
}

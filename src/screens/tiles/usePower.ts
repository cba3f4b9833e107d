import { useDeviceStateSelector } from '#/control/useDeviceState';
import { StatusTraitId } from '#/devices/products/traitIds';

/** The reported "on" or "off"; some devices report it inside a record. */
export function usePower(localDeviceId: string, traitId: string = StatusTraitId): unknown {
  const value = useDeviceStateSelector(localDeviceId, traitId);
  return value !== null && typeof value === 'object' && 'status' in value ? value.status : value;
}

import { useSelector } from 'react-redux';
import type { StoreState } from '#/core/store/storeAccess';
import { getDeviceById } from '../devicesSlice';
import { getDeviceConfigById } from './deviceConfigSlice';
import { getMessageKey } from './messageKeys';

/** Returns the key of a trait in the device's messages, or "" if the product doesn't have the trait. */
export function useDeviceStateMessageKey(localDeviceId: string | undefined, traitId: string): string {
  const config = useSelector((state: StoreState) =>
    getDeviceConfigById(getDeviceById(localDeviceId)(state)?.productId)(state),
  );
  return getMessageKey(config, traitId);
}

import { useCallback, useContext } from 'react';
import { useShallow } from 'zustand/react/shallow';
import {
  getDeviceStateByMessageKey,
  useDeviceStateStore,
} from '#/communication/connections/deviceStateStore';
import type { DeviceMessage, SendOptions } from '#/communication/messages/deviceMessage';
import { useDeviceStateMessageKey } from '#/devices/products/useDeviceStateMessageKey';
import { DeviceSetValueContext } from './deviceStateContext';

export type StateSetter<T> = (value: T, additional?: DeviceMessage) => Promise<unknown>;

/** Returns a property's value (or the default), a function that changes it, and the property's key in messages. */
export function useDeviceState<T>(
  localDeviceId: string | undefined,
  traitId: string,
  defaultValue: T,
  options?: SendOptions,
): [value: T, setValue: StateSetter<T>, messageKey: string] {
  const messageKey = useDeviceStateMessageKey(localDeviceId, traitId);
  const value = useDeviceStateStore(getDeviceStateByMessageKey(localDeviceId, messageKey));
  return [
    value === undefined ? defaultValue : (value as T),
    useDeviceStateSetter<T>(localDeviceId, traitId, options),
    messageKey,
  ];
}

/** Returns only the value of a property. A new object with the same field values as the last one causes no render. */
export function useDeviceStateSelector<T>(
  localDeviceId: string | undefined,
  traitId: string,
  defaultValue: T,
): T;
export function useDeviceStateSelector<T = unknown>(
  localDeviceId: string | undefined,
  traitId: string,
): T | undefined;
export function useDeviceStateSelector(
  localDeviceId: string | undefined,
  traitId: string,
  defaultValue?: unknown,
): unknown {
  const messageKey = useDeviceStateMessageKey(localDeviceId, traitId);
  const value = useDeviceStateStore(useShallow(getDeviceStateByMessageKey(localDeviceId, messageKey)));
  return value === undefined ? defaultValue : value;
}

/** While the arguments stay the same, so does the returned function. */
export function useDeviceStateSetter<T = unknown>(
  localDeviceId: string | undefined,
  traitId: string,
  options?: SendOptions,
) {
  const messageKey = useDeviceStateMessageKey(localDeviceId, traitId);
  const setValue = useContext(DeviceSetValueContext);
  return useCallback(
    async (value: T, additional?: DeviceMessage, extraOptions?: SendOptions): Promise<unknown> =>
      localDeviceId
        ? setValue(localDeviceId, messageKey, value, { ...options, ...extraOptions }, additional)
        : undefined,
    [localDeviceId, messageKey, options, setValue],
  );
}

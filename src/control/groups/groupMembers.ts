import { shallowEqual } from 'react-redux';
import type { DeviceState } from '#/communication/messages/deviceState';
import { ownEntry } from '#/core/ownEntry';
import type { StoreState } from '#/core/store/storeAccess';
import { type DeviceGroup, getDeviceGroupById } from '#/devices/deviceGroupsSlice';
import type { DeviceRef } from '#/devices/deviceRef';
import { isLight } from '#/devices/products/productConfigs/localConfigs';
import { getRoomById, type Room } from '#/devices/roomsSlice';

export interface MemberValue<T = unknown> {
  localDeviceId: string;
  /** Missing if the device hasn't reported a value. */
  value?: T;
}

export const getEntity =
  (id: string | undefined) =>
  (state: StoreState): DeviceGroup | Room | undefined =>
    getDeviceGroupById(id)(state) ?? getRoomById(id)(state);

/** Returns the members that a group's controls apply to: only the lamps if there are any, or else all members. */
export function getTargets(group: { devices: readonly DeviceRef[] }): readonly DeviceRef[] {
  const lights = group.devices.filter(isLight);
  return lights.length > 0 ? lights : group.devices;
}

/** Returns each device's value of `messageKey` by id, in the given order. Devices without any state are left out. */
export const getMemberValues = (
  localDeviceIds: readonly string[],
  states: Record<string, DeviceState>,
  messageKey: string,
): Record<string, unknown> =>
  Object.fromEntries(
    localDeviceIds.flatMap((localDeviceId) => {
      const state = ownEntry(states, localDeviceId);
      return state ? [[localDeviceId, ownEntry(state, messageKey)]] : [];
    }),
  );

/**
 * Returns the value that all members share, even if it is undefined, or the default if they differ. Objects are
 * compared by their fields.
 */
export function getCommonValue<T>(members: readonly MemberValue[], defaultValue: T): T | undefined {
  const [first] = members;
  if (!first || members.some(({ value }) => !shallowEqual(value, first.value))) return defaultValue;
  return first.value as T | undefined;
}

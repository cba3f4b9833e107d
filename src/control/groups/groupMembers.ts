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
  /** Absent while the device has not reported it. */
  value?: T;
}

/** A device group with this id, else a room. */
export const getEntity =
  (id: string | undefined) =>
  (state: StoreState): DeviceGroup | Room | undefined =>
    getDeviceGroupById(id)(state) ?? getRoomById(id)(state);

/** The members that a control of the whole group speaks to: where there are lamps, only they. */
export function getTargets(group: { devices: readonly DeviceRef[] }): readonly DeviceRef[] {
  const lights = group.devices.filter(isLight);
  return lights.length > 0 ? lights : group.devices;
}

/** What the members report, by their ids and in their order; those without any state are left out. */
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

/** What all report alike, even if that is nothing; records are alike when their fields are. */
export function getCommonValue<T>(members: readonly MemberValue[], defaultValue: T): T | undefined {
  const [first] = members;
  if (!first || members.some(({ value }) => !shallowEqual(value, first.value))) return defaultValue;
  return first.value as T | undefined;
}

import type { DeviceRef } from './deviceRef';
import { getDeviceTypeId, isLight } from './products/productConfigs/localConfigs';

/** The member whose configuration and type are used for a whole room or group. A lamp, if there is one. */
export interface GroupRepresentative {
  deviceType?: string;
  productId?: string;
  localDeviceId?: string;
}

export function getDeviceGroupInfo(group: { devices: readonly DeviceRef[] }): GroupRepresentative {
  const { devices } = group;
  const member = devices.find(isLight) ?? devices[0];
  return {
    deviceType: getDeviceTypeId(member?.productId),
    productId: member?.productId,
    localDeviceId: member?.localDeviceId,
  };
}

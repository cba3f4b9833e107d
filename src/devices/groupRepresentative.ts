import type { DeviceRef } from './deviceRef';
import { DeviceTypes } from './products/deviceTypes';
import { getDeviceTypeId } from './products/productConfigs/localConfigs';

/** The member whose configuration and type speak for a whole room or group; a lamp when there is one. */
export interface GroupRepresentative {
  deviceType?: string;
  productId?: string;
  localDeviceId?: string;
}

export function getDeviceGroupInfo(group: { devices: readonly DeviceRef[] }): GroupRepresentative {
  const { devices } = group;
  const member =
    devices.find(({ productId }) => getDeviceTypeId(productId) === DeviceTypes.LIGHT) ?? devices[0];
  return {
    deviceType: getDeviceTypeId(member?.productId),
    productId: member?.productId,
    localDeviceId: member?.localDeviceId,
  };
}

import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import type { DeviceClient } from './deviceClient';

export type InitialStateResult = { success: true } | { success: false; error: unknown };

/** Requests the whole state of a newly connected device, without waiting for it. Does nothing for unknown products. */
export async function loadInitialState(
  productId: string,
  client: Pick<DeviceClient, 'request'>,
): Promise<InitialStateResult | undefined> {
  if (!getDeviceTypeId(productId)) return undefined;
  try {
    void client.request();
    return { success: true };
  } catch (error) {
    return { success: false, error };
  }
}

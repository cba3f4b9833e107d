import { getDeviceTypeId } from '#/devices/products/productConfigs/localConfigs';
import type { DeviceClient } from './deviceClient';

export type InitialStateResult = { success: true } | { success: false; error: unknown };

/** Asks a freshly connected device for its whole state, which arrives later; unknown products are left alone. */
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

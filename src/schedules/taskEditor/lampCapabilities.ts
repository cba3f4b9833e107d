import { PRODUCT_ID_G95 } from '#/core/productIds';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { isLight } from '#/devices/products/productConfigs/localConfigs';

const BULB = '@tovra.lighting.rgb';
const STRIP = '@tovra.lighting.tr-vqmx5';
const SHIELD = '@pmr.vanteri.black.ledshield.rgb';

/** What the lamps among the devices can be told together. */
export function getLampCapabilities(devices: readonly DeviceRecord[]) {
  const lamps = devices.filter(isLight);
  const isOneOf =
    (...beginnings: string[]) =>
    ({ productId }: DeviceRecord) =>
      beginnings.some((beginning) => productId.startsWith(beginning));
  return {
    lamps,
    isColorCapable: lamps.every(isOneOf(BULB, STRIP, SHIELD)),
    isAllDevicesRgb: lamps.every(isOneOf(BULB, STRIP)),
    someDevicesLedShield: lamps.some(isOneOf(SHIELD)),
    isAllDevicesG95: lamps.every(isOneOf(PRODUCT_ID_G95)),
    isAllDevicesOther: !lamps.some(isOneOf(PRODUCT_ID_G95)),
  };
}

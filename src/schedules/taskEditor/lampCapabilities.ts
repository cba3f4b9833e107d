import type { DeviceRecord } from '#/devices/devicesSlice';
import { isLight } from '#/devices/products/productConfigs/localConfigs';
import { getWhiteFamilies } from '#/devices/products/whiteRanges';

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
    whiteFamilies: getWhiteFamilies(lamps.map(({ productId }) => productId)),
  };
}

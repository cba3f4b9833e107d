import type { TemperaturePreset } from '#/core/appConfig/AppConfig';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Effect } from '#/devices/effects/effect';
import { isLight } from '#/devices/products/productConfigs/localConfigs';
import { getWhiteFamilies, isOfferedTo } from '#/devices/products/whiteRanges';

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
  const isAllDevicesRgb = lamps.every(isOneOf(BULB, STRIP));
  const someDevicesLedShield = lamps.some(isOneOf(SHIELD));
  const whiteFamilies = getWhiteFamilies(lamps.map(({ productId }) => productId));
  return {
    lamps,
    isColorCapable: lamps.every(isOneOf(BULB, STRIP, SHIELD)),
    isAllDevicesRgb,
    someDevicesLedShield,
    whiteFamilies,
    canShowWhite: (white: TemperaturePreset) => !someDevicesLedShield && isOfferedTo(whiteFamilies, white),
    /** Bulbs and strips with colours play what was made for any lamp. */
    canPlay({ air_purifier, rgb, cwww }: Effect) {
      if (isAllDevicesRgb) return !air_purifier;
      return someDevicesLedShield ? rgb : cwww;
    },
  };
}

import type { TemperaturePreset } from '#/core/appConfig/AppConfig';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Effect } from '#/devices/effects/effect';
import { isLight } from '#/devices/products/productConfigs/localConfigs';
import { getWhiteFamilies, isPresetAvailable } from '#/devices/products/whiteRanges';

const BULB = '@tovra.lighting.rgb';
const STRIP = '@tovra.lighting.tr-vqmx5';
const SHIELD = '@pmr.vanteri.black.ledshield.rgb';

/** Returns the lamps among the devices, and which colours, whites and effects these lamps can show. */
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
    canShowWhite: (white: TemperaturePreset) =>
      !someDevicesLedShield && isPresetAvailable(whiteFamilies, white),
    /**
     * Whether the lamps can play an effect. If all are colour bulbs or strips, they can play every effect except those
     * for air purifiers.
     */
    canPlay({ air_purifier, rgb, cwww }: Effect) {
      if (isAllDevicesRgb) return !air_purifier;
      return someDevicesLedShield ? rgb : cwww;
    },
  };
}

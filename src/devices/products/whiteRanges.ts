import type { TemperaturePreset } from '#/core/appConfig/AppConfig';
import { PRODUCT_ID_G95 } from '#/core/productIds';

/** In kelvin. */
export interface WhiteRange {
  min: number;
  max: number;
}

const defaultRange: WhiteRange = { min: 2700, max: 6500 };

/** Lamps with an unusual range, by the beginning of their product ids. */
const specialRanges: readonly [productId: string, range: WhiteRange][] = [
  [PRODUCT_ID_G95, { min: 2000, max: 5000 }],
];

const rangeOf = (productId: string): WhiteRange =>
  specialRanges.find(([beginning]) => productId.startsWith(beginning))?.[1] ?? defaultRange;

/** Returns the range of whites that all of the lamps can show. */
export function getCommonWhites(productIds: readonly string[]): WhiteRange {
  const ranges = productIds.length > 0 ? productIds.map(rangeOf) : [defaultRange];
  return {
    min: Math.max(...ranges.map(({ min }) => min)),
    max: Math.min(...ranges.map(({ max }) => max)),
  };
}

/** Whether all selected lamps are G95 vintage lamps, or none are. */
export interface WhiteFamilies {
  isAllDevicesG95?: boolean;
  isAllDevicesOther?: boolean;
}

export function getWhiteFamilies(productIds: readonly string[]): WhiteFamilies {
  const isG95 = (productId: string) => productId.startsWith(PRODUCT_ID_G95);
  return { isAllDevicesG95: productIds.every(isG95), isAllDevicesOther: !productIds.some(isG95) };
}

/** Whether a preset is marked as suitable for the lamps. Its colour temperature isn't compared with their range. */
export function isPresetAvailable(
  { isAllDevicesG95, isAllDevicesOther }: WhiteFamilies,
  { g95, other }: Pick<TemperaturePreset, 'g95' | 'other'>,
): boolean {
  if (isAllDevicesOther) return !!other;
  return !!g95 && (!!isAllDevicesG95 || !!other);
}

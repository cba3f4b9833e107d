import type { TemperaturePreset } from '#/core/appConfig/AppConfig';
import { PRODUCT_ID_G95 } from '#/core/productIds';

/** In kelvin. */
export interface WhiteRange {
  min: number;
  max: number;
}

const usual: WhiteRange = { min: 2700, max: 6500 };

/** Lamps whose whites differ from the usual ones, by the beginning of their product ids. */
const ownRanges: readonly [productId: string, range: WhiteRange][] = [
  [PRODUCT_ID_G95, { min: 2000, max: 5000 }],
];

const rangeOf = (productId: string): WhiteRange =>
  ownRanges.find(([beginning]) => productId.startsWith(beginning))?.[1] ?? usual;

/** The whites of which each of the lamps is capable. */
export function getCommonWhites(productIds: readonly string[]): WhiteRange {
  const ranges = productIds.length > 0 ? productIds.map(rangeOf) : [usual];
  return {
    min: Math.max(...ranges.map(({ min }) => min)),
    max: Math.min(...ranges.map(({ max }) => max)),
  };
}

/** Of some lamps all, or none, are vintage lamps. */
export interface WhiteFamilies {
  isAllDevicesG95?: boolean;
  isAllDevicesOther?: boolean;
}

export function getWhiteFamilies(productIds: readonly string[]): WhiteFamilies {
  const isG95 = (productId: string) => productId.startsWith(PRODUCT_ID_G95);
  return { isAllDevicesG95: productIds.every(isG95), isAllDevicesOther: !productIds.some(isG95) };
}

/** The marks of a preset decide, whatever its kelvin: they are served with it. */
export function isOfferedTo(
  { isAllDevicesG95, isAllDevicesOther }: WhiteFamilies,
  { g95, other }: Pick<TemperaturePreset, 'g95' | 'other'>,
): boolean {
  if (isAllDevicesOther) return !!other;
  return !!g95 && (!!isAllDevicesG95 || !!other);
}

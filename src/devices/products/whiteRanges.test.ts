import { expect, test } from 'vitest';
import { PRODUCT_ID_G95, ProductIds } from '#/core/productIds';
import { getWhiteFamilies, isPresetAvailable } from './whiteRanges';

const presets: Record<string, { kelvin: number; g95?: boolean; other?: boolean }> = {
  vintage: { kelvin: 6000, g95: true },
  usual: { kelvin: 2000, other: true },
  both: { kelvin: 3000, g95: true, other: true },
  none: { kelvin: 3000 },
};

test.each([
  ['vintage lamps', [PRODUCT_ID_G95, `${PRODUCT_ID_G95}-dev`], ['vintage', 'both']],
  ['other lamps', [ProductIds.E27], ['usual', 'both']],
  ['lamps of both kinds', [PRODUCT_ID_G95, ProductIds.E27], ['both']],
])('offers %s the whites that are marked for them, whatever their kelvin', (_, productIds, offered) => {
  const families = getWhiteFamilies(productIds);
  const found = Object.entries(presets).filter(([, preset]) => isPresetAvailable(families, preset));
  expect(found.map(([name]) => name)).toEqual(offered);
});

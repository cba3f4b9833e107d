import { describe, expect, it } from 'vitest';
import { PRODUCT_ID_G95, ProductIds } from '#/core/productIds';
import { getWhiteFamilies, isPresetAvailable } from './whiteRanges';

// Vintage lamps, whose size is called G95, can't show all whites. So each white is marked with the lamps that can.
const presets = {
  'white for vintage lamps': { g95: true },
  'white for other lamps': { other: true },
  'white for all lamps': { g95: true, other: true },
  'white without a mark': {},
};

const VINTAGE_LAMP = PRODUCT_ID_G95;
const OTHER_LAMP = ProductIds.E27;

describe('the whites that are offered', () => {
  it('for vintage lamps, including development units, are those marked for them', () => {
    const developmentUnit = `${PRODUCT_ID_G95}-dev`;
    expect(findOffered([VINTAGE_LAMP, developmentUnit])).toEqual([
      'white for vintage lamps',
      'white for all lamps',
    ]);
  });

  it('for other lamps are those marked for them', () => {
    expect(findOffered([OTHER_LAMP])).toEqual(['white for other lamps', 'white for all lamps']);
  });

  it('for a vintage and another lamp are those marked for both', () => {
    expect(findOffered([VINTAGE_LAMP, OTHER_LAMP])).toEqual(['white for all lamps']);
  });
});

function findOffered(productIds: string[]) {
  const families = getWhiteFamilies(productIds);
  return Object.entries(presets)
    .filter(([, preset]) => isPresetAvailable(families, preset))
    .map(([name]) => name);
}

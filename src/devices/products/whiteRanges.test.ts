import { describe, expect, it } from 'vitest';
import { PRODUCT_ID_G95, ProductIds } from '#/core/productIds';
import { getWhiteFamilies, isPresetAvailable } from './whiteRanges';

const VINTAGE_LAMP = PRODUCT_ID_G95;
const VINTAGE_DEVELOPMENT_UNIT = `${PRODUCT_ID_G95}-dev`;
const OTHER_LAMP = ProductIds.E27;

describe('whites are offered', () => {
  it('for vintage lamps if they are marked "g95"', () => {
    expect(findOffered([VINTAGE_LAMP, VINTAGE_DEVELOPMENT_UNIT])).toEqual(['g95', 'g95 and other']);
  });

  it('for other lamps if they are marked "other"', () => {
    expect(findOffered([OTHER_LAMP])).toEqual(['other', 'g95 and other']);
  });

  it('for lamps of both kinds only if they have both marks', () => {
    expect(findOffered([VINTAGE_LAMP, OTHER_LAMP])).toEqual(['g95 and other']);
  });
});

/** Returns the marks of the presets that are offered for some lamps. */
function findOffered(productIds: string[]) {
  const presets = {
    g95: { g95: true },
    other: { other: true },
    'g95 and other': { g95: true, other: true },
    unmarked: {},
  };
  const families = getWhiteFamilies(productIds);
  return Object.entries(presets)
    .filter(([, preset]) => isPresetAvailable(families, preset))
    .map(([marks]) => marks);
}

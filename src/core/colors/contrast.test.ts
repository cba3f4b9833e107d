import { expect, it } from 'vitest';
import { getContrast, layColor } from './contrast';

const white = { red: 255, green: 255, blue: 255 };

it.each([
  ['black', '#000000', 21],
  ['grey', '#767676', 4.54],
  ['white', '#FFFFFF', 1],
  ['a transparent colour', 'transparent', 1],
  // The last two digits make it half transparent, so it looks like a medium grey.
  ['half transparent black', '#00000080', 4],
])('%s on white (%s) has a contrast of %d', (_, color, contrast) => {
  const visibleColor = layColor(color, white);
  expect(getContrast(visibleColor, white)).toBeCloseTo(contrast, 1);
});

import { expect, test } from 'vitest';
import { getContrast, layColor } from './contrast';

const white = { red: 255, green: 255, blue: 255 };

test.each([
  ['#000000', 21],
  ['#767676', 4.54],
  ['#FFFFFF', 1],
  ['transparent', 1],
  ['#00000080', 4],
])('%s on white has a contrast of %d', (color, contrast) => {
  expect(getContrast(layColor(color, white), white)).toBeCloseTo(contrast, 1);
});

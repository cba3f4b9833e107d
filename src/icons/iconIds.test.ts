import { describe, expect, it } from 'vitest';
import { lampShapeOf } from './iconIds';

describe('the shape of a lamp', () => {
  it.each([
    ['@tovra.lighting.rgb-cw-ww.e14', 'e14'],
    ['@tovra.lighting.cw-ww.g95-dev', 'g95'],
    ['@tovra.lighting.cw-ww.gu10', 'gu10'],
    ['@tovra.lighting.tr-vqmx5.rgbcw', 'strip'], // an LED strip, although its id doesn't say so
  ])('of the product %s is %s', (productId, shape) => {
    expect(lampShapeOf(productId)).toBe(shape);
  });
});

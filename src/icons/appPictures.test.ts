import { describe, expect, it } from 'vitest';
import { devicesMapping } from '#/core/appConfig/devicesMapping';
import { getAppPicture } from './appPictures';
import { lampShapeOf } from './iconIds';

describe('the app has a picture', () => {
  it('of each product', () => {
    for (const { uri } of devicesMapping) {
      if (uri) expect(getAppPicture(uri), uri).toBeDefined();
    }
  });

  it.each(['pq3_detail_light', 'pq3_detail_leaf', 'pq3_detail_pet', 'pq3_detail_wave'])(
    'of the purifier as a lamp and in each case skin: %s',
    (name) => {
      expect(getAppPicture(name)).toBeDefined();
    },
  );

  it('only for names of pictures, not for those of built-in functions', () => {
    expect(getAppPicture('constructor')).toBeUndefined();
  });
});

describe('the shape of a lamp', () => {
  it.each([
    ['@tovra.lighting.rgb-cw-ww.e14', 'e14'],
    ['@tovra.lighting.cw-ww.g95-dev', 'g95'],
    ['@tovra.lighting.cw-ww.gu10', 'gu10'],
    ['@tovra.lighting.tr-vqmx5.rgbcw', 'strip'],
    ['@tovra.lighting.w600.evk1.2-dev', 'e27'],
    [undefined, 'e27'],
  ])('of the product %s is %s', (productId, shape) => {
    expect(lampShapeOf(productId)).toBe(shape);
  });
});

import { describe, expect, it } from 'vitest';
import { devicesMapping } from '#/core/appConfig/devicesMapping';
import { getAppPicture } from './appPictures';
import { lampShapeOf } from './iconIds';

describe('the app', () => {
  it('has a picture of each product in its catalogue', () => {
    const pictureNames = devicesMapping.flatMap(({ uri }) => uri ?? []);

    expect(pictureNames).toContain('bulb_e27');
    for (const name of pictureNames) expect(getAppPicture(name), name).toBeDefined();
  });

  it.each([
    ['with its light on', 'pq3_detail_light'],
    ['with a printed leaf', 'pq3_detail_leaf'],
    ['with a printed pet', 'pq3_detail_pet'],
    ['with a printed wave', 'pq3_detail_wave'],
  ])('has a picture of the air purifier %s', (_, name) => {
    expect(getAppPicture(name)).toBeDefined();
  });

  it('has no picture for the name of a built-in function', () => {
    expect(getAppPicture('constructor')).toBeUndefined();
  });
});

describe('the shape of a lamp', () => {
  it.each([
    ['@tovra.lighting.rgb-cw-ww.e14', 'e14'],
    ['@tovra.lighting.cw-ww.g95-dev', 'g95'],
    ['@tovra.lighting.cw-ww.gu10', 'gu10'],
    ['@tovra.lighting.tr-vqmx5.rgbcw', 'strip'], // an LED strip, although its id doesn't say so
  ])('of the product %s is %s', (productId, shape) => {
    expect(lampShapeOf(productId)).toBe(shape);
  });

  it.each([
    ['a product that isn’t in the catalogue', '@tovra.lighting.w600.evk1.2-dev'],
    ['a lamp without a product id', undefined],
  ])('is the usual bulb (E27) for %s', (_, productId) => {
    expect(lampShapeOf(productId)).toBe('e27');
  });
});

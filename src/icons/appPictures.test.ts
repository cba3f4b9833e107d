import { expect, test } from 'vitest';
import { devicesMapping } from '#/core/appConfig/devicesMapping';
import { getAppPicture } from './appPictures';
import { lampShapeOf } from './iconIds';

test('every product has a picture, and the purifier one for each case skin and one as a lamp', () => {
  const named = devicesMapping.flatMap(({ uri }) => uri ?? []);
  const variants = ['light', 'leaf', 'pet', 'wave'].map((variant) => `pq3_detail_${variant}`);
  expect([...named, ...variants].filter((name) => !getAppPicture(name))).toEqual([]);
  expect(getAppPicture('constructor')).toBeUndefined();
});

test.each([
  ['@tovra.lighting.rgb-cw-ww.e14', 'e14'],
  ['@tovra.lighting.cw-ww.g95-dev', 'g95'],
  ['@tovra.lighting.cw-ww.gu10', 'gu10'],
  ['@tovra.lighting.tr-vqmx5.rgbcw', 'strip'],
  ['@tovra.lighting.w600.evk1.2-dev', 'e27'],
  [undefined, 'e27'],
])('%s has the lamp shape of its picture, %s', (productId, shape) => {
  expect(lampShapeOf(productId)).toBe(shape);
});

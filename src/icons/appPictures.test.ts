import { expect, test } from 'vitest';
import { devicesMapping } from '#/core/appConfig/devicesMapping';
import { getAppPicture } from './appPictures';

test('every product of the catalogue has its picture, the purifier one for each case and one as a lamp', () => {
  const named = devicesMapping.flatMap(({ uri }) => uri ?? []);
  const variants = ['light', 'leaf', 'pet', 'wave'].map((variant) => `pq3_detail_${variant}`);
  expect([...named, ...variants].filter((name) => !getAppPicture(name))).toEqual([]);
  expect(getAppPicture('constructor')).toBeUndefined();
});

/*
 * Checks the picture lookup against the names in the product catalogue.
 */
import { describe, expect, it } from 'vitest';
import { devicesMapping } from '#/core/appConfig/devicesMapping';
import { getAppPicture } from './appPictures';

describe('the app', () => {
  it('has a picture of each product in its catalogue, and of each look of the air purifier', () => {
    const products = devicesMapping.flatMap(({ uri }) => uri ?? []);
    const looksOfPurifier = ['pq3_detail_light', 'pq3_detail_leaf', 'pq3_detail_pet', 'pq3_detail_wave'];

    // With an empty catalogue, the next check would pass without testing any product.
    expect(products).toContain('bulb_e27');
    expect([...products, ...looksOfPurifier].filter((name) => !getAppPicture(name))).toEqual([]);
  });

  it('has no picture for the name of a built-in function', () => {
    // A plain object would return the inherited constructor here.
    expect(getAppPicture('constructor')).toBeUndefined();
  });
});

import { describe, expect, it } from 'vitest';
import { devicesMapping } from '#/core/appConfig/devicesMapping';
import { getAppPicture } from './appPictures';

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

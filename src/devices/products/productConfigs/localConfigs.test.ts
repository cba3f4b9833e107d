import { describe, expect, it } from 'vitest';
import { productConfigSchema } from '../productConfig';
import { getDeviceTypeId, localConfigs } from './localConfigs';

describe('the built-in configurations', () => {
  it('match the schema of the cloud', () => {
    for (const [productId, config] of Object.entries(localConfigs)) {
      expect(productConfigSchema.parse(config).productId).toBe(productId);
    }
  });

  it('have widgets only for traits of the product', () => {
    for (const { productId, widgets, deviceTraits } of Object.values(localConfigs)) {
      const traits = deviceTraits.map(({ trait }) => trait);
      for (const { widget, traits: shown } of widgets) {
        expect(traits, `${widget} of ${productId}`).toEqual(expect.arrayContaining(shown as string[]));
      }
    }
  });

  it.each([
    ['@tovra.lighting.tr-vqmx5.rgbcwic-dev', 'light'],
    ['@tovra.drinu', 'drinu'],
    ['@tovra.lighting.new', undefined],
    ['constructor', undefined],
    [undefined, undefined],
  ])('give %s the type %s', (productId, type) => {
    expect(getDeviceTypeId(productId)).toBe(type);
  });
});

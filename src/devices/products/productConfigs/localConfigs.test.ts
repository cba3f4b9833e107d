import { describe, expect, it } from 'vitest';
import { productConfigSchema } from '../productConfig';
import { getDeviceTypeId, localConfigs } from './localConfigs';

/** A configuration lists what a product can do (its traits), and the widgets on its screen. */
describe.each(Object.entries(localConfigs))('the built-in configuration of %s', (productId, config) => {
  it('looks like one from the cloud', () => {
    expect(productConfigSchema.parse(config).productId).toBe(productId);
  });

  it('has widgets only for what the product can do', () => {
    const productTraits = config.deviceTraits.map(({ trait }) => trait);
    for (const { widget, traits } of config.widgets) {
      expect(productTraits, widget).toEqual(expect.arrayContaining(traits as string[]));
    }
  });
});

it.each([
  ['@tovra.lighting.tr-vqmx5.rgbcwic-dev', 'light'],
  ['@tovra.drinu', 'drinu'],
])('the product %s has the type "%s"', (productId, type) => {
  expect(getDeviceTypeId(productId)).toBe(type);
});

it.each([
  ['a newer product', '@tovra.lighting.new'],
  ['a name that every object has', 'constructor'],
  ['a missing product id', undefined],
])('%s has no type', (_, productId) => {
  expect(getDeviceTypeId(productId)).toBeUndefined();
});

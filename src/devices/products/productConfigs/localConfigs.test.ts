/*
 * Checks the built-in configurations against the schema for cloud answers and against themselves,
 * and then the lookup of device types, including ids that have no entry.
 */
import { describe, expect, it } from 'vitest';
import { productConfigSchema } from '../productConfig';
import { getDeviceTypeId, localConfigs } from './localConfigs';

/** A configuration lists what a product can do (its traits), and the widgets on its screen. */
describe('each built-in configuration', () => {
  it('looks like one from the cloud', () => {
    for (const [productId, config] of Object.entries(localConfigs)) {
      const result = productConfigSchema.safeParse(config);
      // The key in the table has to equal the record's own `productId`. The id is also the
      // message, so that a failure names the product.
      expect(result, productId).toMatchObject({ success: true, data: { productId } });
    }
  });

  it('has widgets only for what the product can do', () => {
    for (const { productId, deviceTraits, widgets } of Object.values(localConfigs)) {
      const productTraits = deviceTraits.map(({ trait }) => trait);
      for (const { widget, traits: widgetTraits } of widgets) {
        // Order and additional traits don't matter: each id that the widget names must be among
        // the product's traits.
        expect(productTraits, `${widget} of ${productId}`).toEqual(
          expect.arrayContaining(widgetTraits as string[]),
        );
      }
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

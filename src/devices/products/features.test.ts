import { describe, expect, it } from 'vitest';
import { ProductIds } from '../../core/productIds';
import { features, supportsFeature } from './features';

const { FADE_IN_FADE_OUT, MUSIC_SYNC, ROUTINE_ACTION_RUN } = features;
const { E27, LED_STRIP_RGBCW, AIR_PUVRA, VANTERI_BLACK_SHIELD } = ProductIds;
const NEWEST = 'V9.9.9.9999';

describe('without a stored configuration', () => {
  it.each([
    { productId: E27, firmwareVersion: 'V1.1.1.104', feature: FADE_IN_FADE_OUT },
    { productId: LED_STRIP_RGBCW, firmwareVersion: 'V0.0.0.1', feature: MUSIC_SYNC },
    { productId: AIR_PUVRA, firmwareVersion: undefined, feature: ROUTINE_ACTION_RUN },
  ])('$productId with firmware $firmwareVersion supports $feature', ({ feature, ...device }) => {
    expect(supportsFeature(device, {}, feature)).toBe(true);
  });

  it.each([
    { productId: E27, firmwareVersion: 'V1.1.1.103', feature: FADE_IN_FADE_OUT },
    { productId: LED_STRIP_RGBCW, firmwareVersion: undefined, feature: MUSIC_SYNC },
    { productId: VANTERI_BLACK_SHIELD, firmwareVersion: NEWEST, feature: ROUTINE_ACTION_RUN },
    { productId: 'constructor', firmwareVersion: NEWEST, feature: ROUTINE_ACTION_RUN },
  ])('$productId with firmware $firmwareVersion doesn’t support $feature', ({ feature, ...device }) => {
    expect(supportsFeature(device, {}, feature)).toBe(false);
  });
});

describe('with a stored configuration', () => {
  const lamp = { productId: E27, firmwareVersion: 'V1.1.1.104' };

  it('a device has no other features than those in it', () => {
    const withoutTraits = { productId: E27, deviceTypeId: 'light', deviceTraits: [], widgets: [] };

    expect(supportsFeature(lamp, { [E27]: withoutTraits }, FADE_IN_FADE_OUT)).toBe(false);
  });

  it('a device has no features if the configuration couldn’t be fetched', () => {
    const errorRecord = { productId: E27, error: true as const };

    expect(supportsFeature(lamp, { [E27]: errorRecord }, FADE_IN_FADE_OUT)).toBe(false);
  });
});

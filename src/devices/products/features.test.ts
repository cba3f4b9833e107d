import { describe, expect, it } from 'vitest';
import { ProductIds } from '../../core/productIds';
import { features, supportsFeature } from './features';

const { FADE_IN_FADE_OUT, MUSIC_SYNC, ROUTINE_ACTION_RUN } = features;
const { E27, LED_STRIP_RGBCW, AIR_PUVRA, VANTERI_BLACK_SHIELD } = ProductIds;

describe('a device', () => {
  it.each([
    [E27, 'V1.1.1.104', FADE_IN_FADE_OUT, true],
    [E27, 'V1.1.1.103', FADE_IN_FADE_OUT, false],
    [LED_STRIP_RGBCW, 'V0.0.0.1', MUSIC_SYNC, true],
    [LED_STRIP_RGBCW, undefined, MUSIC_SYNC, false],
    [AIR_PUVRA, undefined, ROUTINE_ACTION_RUN, true],
    [VANTERI_BLACK_SHIELD, 'V9.9.9.9999', ROUTINE_ACTION_RUN, false],
    ['constructor', 'V9.9.9.9999', ROUTINE_ACTION_RUN, false],
  ])('with product %s and firmware %s has %s: %s', (productId, firmwareVersion, traitId, supported) => {
    expect(supportsFeature({ productId, firmwareVersion }, {}, traitId)).toBe(supported);
  });

  it('has the features in its stored configuration, and none if that is an error record', () => {
    const lamp = { productId: E27, firmwareVersion: 'V1.1.1.104' };
    const withoutTraits = { productId: E27, deviceTypeId: 'light', deviceTraits: [], widgets: [] };
    expect(supportsFeature(lamp, { [E27]: withoutTraits }, FADE_IN_FADE_OUT)).toBe(false);
    expect(supportsFeature(lamp, { [E27]: { productId: E27, error: true } }, FADE_IN_FADE_OUT)).toBe(false);
  });
});

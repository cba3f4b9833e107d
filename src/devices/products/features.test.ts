import { describe, expect, it } from 'vitest';
import { ProductIds } from '../../core/productIds';
import { features, supportsFeature } from './features';

const { FADE_IN_FADE_OUT, MUSIC_SYNC, ROUTINE_ACTION_RUN } = features;
const { E27: WHITE_LAMP, LED_STRIP_RGBCW, AIR_PUVRA, VANTERI_BLACK_SHIELD: LED_SHIELD } = ProductIds;
const NEWEST = 'V9.9.9.9999';

describe('if the phone has stored no configuration of the product', () => {
  it.each([
    [
      'a lamp can fade from V1.1.1.104 on',
      { productId: WHITE_LAMP, firmwareVersion: 'V1.1.1.104', feature: FADE_IN_FADE_OUT, isSupported: true },
    ],
    [
      'a lamp can’t fade before V1.1.1.104',
      { productId: WHITE_LAMP, firmwareVersion: 'V1.1.1.103', feature: FADE_IN_FADE_OUT, isSupported: false },
    ],
    [
      'a strip can follow music with any known firmware',
      { productId: LED_STRIP_RGBCW, firmwareVersion: 'V0.0.0.1', feature: MUSIC_SYNC, isSupported: true },
    ],
    [
      'a strip can’t follow music with unknown firmware',
      { productId: LED_STRIP_RGBCW, feature: MUSIC_SYNC, isSupported: false },
    ],
    [
      'a purifier needs only one command to start a scene',
      { productId: AIR_PUVRA, feature: ROUTINE_ACTION_RUN, isSupported: true },
    ],
    [
      'the LED shield needs two commands to start a scene',
      { productId: LED_SHIELD, firmwareVersion: NEWEST, feature: ROUTINE_ACTION_RUN, isSupported: false },
    ],
    [
      'an unknown product has no features',
      { productId: 'constructor', firmwareVersion: NEWEST, feature: ROUTINE_ACTION_RUN, isSupported: false },
    ],
  ])('%s', (_, { feature, isSupported, ...device }) => {
    expect(supportsFeature(device, {}, feature)).toBe(isSupported);
  });
});

describe('if the phone has stored a configuration of the product', () => {
  const lampThatCouldFade = { productId: WHITE_LAMP, firmwareVersion: NEWEST };

  it('a lamp can only do what the configuration lists', () => {
    const listsNothing = { productId: WHITE_LAMP, deviceTypeId: 'light', deviceTraits: [], widgets: [] };
    const stored = { [WHITE_LAMP]: listsNothing };
    expect(supportsFeature(lampThatCouldFade, stored, FADE_IN_FADE_OUT)).toBe(false);
  });

  it('a lamp has no features if an error was stored in place of the configuration', () => {
    const stored = { [WHITE_LAMP]: { productId: WHITE_LAMP, error: true as const } };
    expect(supportsFeature(lampThatCouldFade, stored, FADE_IN_FADE_OUT)).toBe(false);
  });
});

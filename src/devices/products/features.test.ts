import { describe, expect, it } from 'vitest';
import { ProductIds } from '../../core/productIds';
import { features, supportsFeature } from './features';

const { FADE_IN_FADE_OUT, MUSIC_SYNC, ROUTINE_ACTION_RUN } = features;
const { E27: WHITE_LAMP, LED_STRIP_RGBCW, AIR_PUVRA, VANTERI_BLACK_SHIELD: LED_SHIELD } = ProductIds;
const NEWEST = 'V9.9.9.9999';

const device = (productId: string, firmwareVersion?: string) => ({ productId, firmwareVersion });

describe('if the phone has stored no configuration of the product', () => {
  it.each([
    [
      'a lamp can’t fade before V1.1.1.104',
      { of: device(WHITE_LAMP, 'V1.1.1.103'), feature: FADE_IN_FADE_OUT, isSupported: false },
    ],
    [
      'a lamp can fade from V1.1.1.104 on',
      { of: device(WHITE_LAMP, 'V1.1.1.104'), feature: FADE_IN_FADE_OUT, isSupported: true },
    ],
    [
      'a strip can’t follow music if its firmware is unknown',
      { of: device(LED_STRIP_RGBCW), feature: MUSIC_SYNC, isSupported: false },
    ],
    [
      'a strip can follow music with any known firmware',
      { of: device(LED_STRIP_RGBCW, 'V0.0.0.1'), feature: MUSIC_SYNC, isSupported: true },
    ],
    [
      'a purifier needs only one command to start a scene',
      { of: device(AIR_PUVRA), feature: ROUTINE_ACTION_RUN, isSupported: true },
    ],
    [
      'the LED shield needs two commands to start a scene',
      { of: device(LED_SHIELD, NEWEST), feature: ROUTINE_ACTION_RUN, isSupported: false },
    ],
    [
      'an unknown product has no features',
      { of: device('constructor', NEWEST), feature: ROUTINE_ACTION_RUN, isSupported: false },
    ],
  ])('%s', (_, { of, feature, isSupported }) => {
    const nothingStored = {};
    expect(supportsFeature(of, nothingStored, feature)).toBe(isSupported);
  });
});

describe('if the phone has stored a configuration of the product', () => {
  const lampThatCouldFade = device(WHITE_LAMP, NEWEST);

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

import { describe, expect, it } from 'vitest';
import { ProductIds } from '../../core/productIds';
import { features, supportsFeature } from './features';

const { FADE_IN_FADE_OUT, MUSIC_SYNC, ROUTINE_ACTION_RUN } = features;
const { E27: WHITE_LAMP, LED_STRIP_RGBCW, AIR_PUVRA, VANTERI_BLACK_SHIELD: LED_SHIELD } = ProductIds;
const NEWEST = 'V9.9.9.9999';

const device = (productId: string, firmwareVersion?: string) => ({ productId, firmwareVersion });

describe('if the phone has stored no configuration of the product', () => {
  const nothingStored = {};

  it.each([
    ['a lamp can fade from V1.1.1.104 on', FADE_IN_FADE_OUT, device(WHITE_LAMP, 'V1.1.1.104')],
    ['a strip can follow music with any known firmware', MUSIC_SYNC, device(LED_STRIP_RGBCW, 'V0.0.0.1')],
    ['a purifier can start a scene with one command', ROUTINE_ACTION_RUN, device(AIR_PUVRA)],
  ])('%s', (_, feature, of) => {
    expect(supportsFeature(of, nothingStored, feature)).toBe(true);
  });

  it.each([
    ['a lamp can’t fade before V1.1.1.104', FADE_IN_FADE_OUT, device(WHITE_LAMP, 'V1.1.1.103')],
    ['a strip can’t follow music if its firmware is unknown', MUSIC_SYNC, device(LED_STRIP_RGBCW)],
    ['the LED shield can’t start a scene with one command', ROUTINE_ACTION_RUN, device(LED_SHIELD, NEWEST)],
    ['an unknown product has no features', ROUTINE_ACTION_RUN, device('constructor', NEWEST)],
  ])('%s', (_, feature, of) => {
    expect(supportsFeature(of, nothingStored, feature)).toBe(false);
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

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
    ['a lamp can fade from V1.1.1.104 on', device(WHITE_LAMP, 'V1.1.1.104'), FADE_IN_FADE_OUT],
    ['a strip can follow music with any known firmware', device(LED_STRIP_RGBCW, 'V0.0.0.1'), MUSIC_SYNC],
    ['a purifier needs only one command to start a scene', device(AIR_PUVRA), ROUTINE_ACTION_RUN],
  ])('%s', (_, supporting, feature) => {
    expect(supportsFeature(supporting, nothingStored, feature)).toBe(true);
  });

  it.each([
    ['a lamp can’t fade before V1.1.1.104', device(WHITE_LAMP, 'V1.1.1.103'), FADE_IN_FADE_OUT],
    ['a strip can’t follow music with unknown firmware', device(LED_STRIP_RGBCW), MUSIC_SYNC],
    ['the LED shield needs two commands to start a scene', device(LED_SHIELD, NEWEST), ROUTINE_ACTION_RUN],
    ['an unknown product has no features', device('constructor', NEWEST), ROUTINE_ACTION_RUN],
  ])('%s', (_, lacking, feature) => {
    expect(supportsFeature(lacking, nothingStored, feature)).toBe(false);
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

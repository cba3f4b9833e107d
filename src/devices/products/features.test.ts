import { describe, expect, it } from 'vitest';
import { ProductIds } from '../../core/productIds';
import { features, supportsFeature } from './features';

const { FADE_IN_FADE_OUT, MUSIC_SYNC, ROUTINE_ACTION_RUN } = features;
const { E27: WHITE_LAMP, LED_STRIP_RGBCW, AIR_PUVRA, VANTERI_BLACK_SHIELD: LED_SHIELD } = ProductIds;
const NEWEST = 'V9.9.9.9999';

const device = (productId: string, firmwareVersion?: string) => ({ productId, firmwareVersion });

describe('if the phone has stored no configuration of the product', () => {
  const nothingStored = {};

  it('a lamp can fade from V1.1.1.104 on', () => {
    expect(supportsFeature(device(WHITE_LAMP, 'V1.1.1.103'), nothingStored, FADE_IN_FADE_OUT)).toBe(false);
    expect(supportsFeature(device(WHITE_LAMP, 'V1.1.1.104'), nothingStored, FADE_IN_FADE_OUT)).toBe(true);
  });

  it('a strip can follow music with any known firmware', () => {
    expect(supportsFeature(device(LED_STRIP_RGBCW), nothingStored, MUSIC_SYNC)).toBe(false);
    expect(supportsFeature(device(LED_STRIP_RGBCW, 'V0.0.0.1'), nothingStored, MUSIC_SYNC)).toBe(true);
  });

  it('a purifier needs only one command to start a scene', () => {
    expect(supportsFeature(device(AIR_PUVRA), nothingStored, ROUTINE_ACTION_RUN)).toBe(true);
  });

  it('the LED shield needs two commands to start a scene', () => {
    expect(supportsFeature(device(LED_SHIELD, NEWEST), nothingStored, ROUTINE_ACTION_RUN)).toBe(false);
  });

  it('an unknown product has no features', () => {
    expect(supportsFeature(device('constructor', NEWEST), nothingStored, ROUTINE_ACTION_RUN)).toBe(false);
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

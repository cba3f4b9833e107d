/*
 * Checks how `supportsFeature` picks a configuration and then applies the minimum firmware. The
 * first group passes an empty store, so the answers come from the built-in configurations. The
 * second passes a stored record, which then replaces the built-in one completely.
 */
import { describe, expect, it } from 'vitest';
import { ProductIds } from '../../core/productIds';
import { features, supportsFeature } from './features';

const { FADE_IN_FADE_OUT, MUSIC_SYNC, ROUTINE_ACTION_RUN } = features;
const { E27: WHITE_LAMP, LED_STRIP_RGBCW, AIR_PUVRA, VANTERI_BLACK_SHIELD: LED_SHIELD } = ProductIds;
/**
 * Newer than each minimum used here, so a `false` with this version comes from a missing trait and
 * not from old firmware.
 */
const NEWEST = 'V9.9.9.9999';

const device = (productId: string, firmwareVersion?: string) => ({ productId, firmwareVersion });

describe('if the phone has stored no configuration of the product', () => {
  const nothingStored = {};
  const can = (feature: string, of: ReturnType<typeof device>) => supportsFeature(of, nothingStored, feature);

  it('a lamp can fade from V1.1.1.104 on', () => {
    expect(can(FADE_IN_FADE_OUT, device(WHITE_LAMP, 'V1.1.1.103'))).toBe(false);
    expect(can(FADE_IN_FADE_OUT, device(WHITE_LAMP, 'V1.1.1.104'))).toBe(true);
  });

  it('a strip can follow music with any known firmware', () => {
    expect(can(MUSIC_SYNC, device(LED_STRIP_RGBCW))).toBe(false);
    expect(can(MUSIC_SYNC, device(LED_STRIP_RGBCW, 'V0.0.0.1'))).toBe(true);
  });

  it('a purifier can start a scene with one command, and an LED shield can’t', () => {
    // The purifier's trait has no minimum, so no versions are compared and the missing firmware
    // doesn't matter.
    expect(can(ROUTINE_ACTION_RUN, device(AIR_PUVRA))).toBe(true);
    expect(can(ROUTINE_ACTION_RUN, device(LED_SHIELD, NEWEST))).toBe(false);
  });

  it('an unknown product has no features', () => {
    expect(can(ROUTINE_ACTION_RUN, device('constructor', NEWEST))).toBe(false); // every object has a "constructor"
  });
});

describe('if the phone has stored a configuration of the product', () => {
  const lampThatCouldFade = device(WHITE_LAMP, NEWEST);

  it('a lamp can only do what the configuration lists', () => {
    const deviceTraits = [{ trait: MUSIC_SYNC, msg_key: 'external' }];
    const stored = {
      [WHITE_LAMP]: { productId: WHITE_LAMP, deviceTypeId: 'light', deviceTraits, widgets: [] },
    };
    expect(supportsFeature(lampThatCouldFade, stored, MUSIC_SYNC)).toBe(true);
    expect(supportsFeature(lampThatCouldFade, stored, FADE_IN_FADE_OUT)).toBe(false);
  });

  it('a lamp has no features if an error was stored in place of the configuration', () => {
    // The error record wins over the built-in configuration, which would allow fading with this
    // firmware.
    const stored = { [WHITE_LAMP]: { productId: WHITE_LAMP, error: true as const } };
    expect(supportsFeature(lampThatCouldFade, stored, FADE_IN_FADE_OUT)).toBe(false);
  });
});

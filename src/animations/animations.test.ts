import { describe, expect, it, test } from 'vitest';
import type { AnimationSource, LottieDocument } from './AnimationSource';
import { type FilteredAnimation, getColorFilters } from './colorFilters';
import * as animations from './index';

test('the index exports all animations and pictures', () => {
  const exported = Object.entries(animations).filter(
    (entry): entry is [string, AnimationSource] => typeof entry[1] === 'object',
  );
  const animated = exported.filter(([, source]) => 'layers' in source);
  const pictures = exported.filter(([, source]) => !('layers' in source));

  expect(animated.map(([name]) => name).sort()).toEqual(ANIMATIONS);
  expect(pictures.map(([name]) => name).sort()).toEqual(PICTURES);
});

describe('the colour filters', () => {
  // Each colour has the name of its role.
  const colors = {
    primary: 'primary',
    text: 'text',
    background: 'background',
    backgroundSecondary: 'backgroundSecondary',
    cardSecondary: 'cardSecondary',
    disabled: 'disabled',
    error: 'error',
    button: { text: 'button.text' },
  };

  it.each<[FilteredAnimation, LottieDocument]>([
    ['SEARCH', animations.SEARCH],
    ['NO_DEVICE', animations.NO_DEVICE],
    ['CONNECT', animations.CONNECT],
    ['CONNECT_VACUUM', animations.CONNECT_VACUUM],
    ['ENJOY', animations.ENJOY],
    ['COMPLETED', animations.COMPLETED],
    ['HOME', animations.HOME],
    ['SWITCH', animations.SWITCH],
    ['MAP', animations.MAP],
    ['ERROR_ANIMATION', animations.ERROR_ANIMATION],
  ])('of %s paint one layer each', (name, { layers }) => {
    for (const { keypath } of getColorFilters(name, colors)) {
      expect(
        layers.filter(({ nm }) => nm === keypath),
        keypath,
      ).toHaveLength(1);
    }
  });

  it.each([
    { animation: 'HOME', layer: 'Haus_Rahmen Outlines', color: 'button.text' },
    { animation: 'ENJOY', layer: 'Wifi Outlines', color: 'text' },
    { animation: 'COMPLETED', layer: 'Wifi Outlines', color: 'primary' },
    { animation: 'CONNECT_VACUUM', layer: 'Vacuum_Gray', color: 'disabled' },
  ] as const)('paint the layer $layer of $animation in the colour $color', ({ animation, layer, color }) => {
    expect(getColorFilters(animation, colors)).toContainEqual({ keypath: layer, color });
  });
});

const ANIMATIONS = [
  'AIR_PUVRA_CONNECTING',
  'AIR_PUVRA_HELP_CENTER',
  'AIR_PUVRA_SCAN_QR_CODE',
  'AIR_PUVRA_SCAN_QR_CODE_ERROR',
  'AIR_PUVRA_SUCCESS',
  'AIR_QUALITY_ANIMATION_BAD',
  'AIR_QUALITY_ANIMATION_EXCELLENT',
  'AIR_QUALITY_ANIMATION_GOOD',
  'AIR_QUALITY_ANIMATION_VERY_BAD',
  'AQI_OVERVIEW_BAD',
  'AQI_OVERVIEW_EXCELLENT',
  'AQI_OVERVIEW_GOOD',
  'AQI_OVERVIEW_VERY_BAD',
  'BANDIX_HELP_CENTER',
  'COMPLETED',
  'COMPLETED_VACUUM',
  'CONNECT',
  'CONNECT_VACUUM',
  'DONE',
  'ENJOY',
  'ERROR_ANIMATION',
  'HOME',
  'LAMP_HELP_CENTER',
  'LIFTMYGLOW_HELP_CENTER',
  'MAINTANANCE',
  'MAP',
  'MUSIC_SYNC_DISCO_ACTIVE',
  'MUSIC_SYNC_DISCO_INACTIVE',
  'MUSIC_SYNC_NOTE',
  'NO_DEVICE',
  'SEARCH',
  'SWITCH',
  'VC_HELP_CENTER',
];

const PICTURES = [
  'AIR_PUVRA_FREE',
  'DOCKING',
  'EDGE_CORNERS',
  'LEAF_SKIN',
  'PET_SKIN',
  'SMART',
  'SPOT',
  'STANDBY',
  'SURFACE_ECO',
  'VACUUM_FRAME',
  'WAVE_SKIN',
];

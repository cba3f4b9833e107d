import { describe, expect, test } from 'vitest';
import type { AnimationSource } from './AnimationSource';
import { type FilteredAnimation, getColorFilters } from './colorFilters';
import * as animations from './index';

const sources = Object.fromEntries(
  Object.entries(animations).filter(([, value]) => typeof value === 'object'),
) as Record<string, AnimationSource>;

const documents =
  'SEARCH ENJOY HOME CONNECT SWITCH MAP NO_DEVICE COMPLETED COMPLETED_VACUUM CONNECT_VACUUM ERROR_ANIMATION ' +
  'MUSIC_SYNC_DISCO_ACTIVE MUSIC_SYNC_NOTE MUSIC_SYNC_DISCO_INACTIVE AIR_QUALITY_ANIMATION_EXCELLENT ' +
  'AIR_QUALITY_ANIMATION_GOOD AIR_QUALITY_ANIMATION_BAD AIR_QUALITY_ANIMATION_VERY_BAD AQI_OVERVIEW_EXCELLENT ' +
  'AQI_OVERVIEW_GOOD AQI_OVERVIEW_BAD AQI_OVERVIEW_VERY_BAD AIR_PUVRA_SCAN_QR_CODE AIR_PUVRA_SCAN_QR_CODE_ERROR ' +
  'AIR_PUVRA_SUCCESS AIR_PUVRA_CONNECTING DONE AIR_PUVRA_HELP_CENTER VC_HELP_CENTER BANDIX_HELP_CENTER ' +
  'LAMP_HELP_CENTER LIFTMYGLOW_HELP_CENTER MAINTANANCE';
const pictures =
  'STANDBY DOCKING EDGE_CORNERS SPOT SURFACE_ECO SMART VACUUM_FRAME WAVE_SKIN LEAF_SKIN PET_SKIN AIR_PUVRA_FREE';

test('exports the documents and pictures that screens import', () => {
  const names = (isDocument: boolean) =>
    Object.keys(sources).filter((name) => 'layers' in sources[name]! === isDocument);
  expect(names(true).sort()).toEqual(documents.split(' ').sort());
  expect(names(false).sort()).toEqual(pictures.split(' ').sort());
});

describe('colour filters', () => {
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
  const filtered: FilteredAnimation[] = [
    'SEARCH',
    'NO_DEVICE',
    'CONNECT',
    'CONNECT_VACUUM',
    'ENJOY',
    'COMPLETED',
    'HOME',
    'SWITCH',
    'MAP',
    'ERROR_ANIMATION',
  ];

  test.each(filtered)('of %s match one root layer each', (name) => {
    const { layers } = sources[name] as animations.LottieDocument;
    const missed = getColorFilters(name, colors).filter(
      ({ keypath }) => layers.filter(({ nm }) => nm === keypath).length !== 1,
    );
    expect(missed).toEqual([]);
  });

  test('give each layer the colour of its role', () => {
    const colorOf = (name: FilteredAnimation, keypath: string) =>
      getColorFilters(name, colors).find((filter) => filter.keypath === keypath)?.color;
    expect(colorOf('HOME', 'Haus_Rahmen Outlines')).toBe('button.text');
    expect(colorOf('ENJOY', 'Wifi Outlines')).toBe('text');
    expect(colorOf('COMPLETED', 'Wifi Outlines')).toBe('primary');
    expect(colorOf('CONNECT_VACUUM', 'Vacuum_Gray')).toBe('disabled');
  });
});

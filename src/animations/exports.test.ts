import { expect, it } from 'vitest';
import * as animations from './index';

// Some of these are only shown in the picture gallery, which shows whatever is exported. So nothing else would fail if
// one of them were lost.

it('exactly these animations are exported', () => {
  expect(listExports({ hasLayers: true })).toEqual([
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
  ]);
});

it('exactly these still pictures are exported', () => {
  expect(listExports({ hasLayers: false })).toEqual([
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
  ]);
});

/** Returns the sorted names of the exported animations, which have layers, or of the pictures, which have none. */
function listExports({ hasLayers }: { hasLayers: boolean }): string[] {
  return Object.entries(animations)
    .filter(([, value]) => typeof value === 'object' && 'layers' in value === hasLayers)
    .map(([name]) => name)
    .sort();
}

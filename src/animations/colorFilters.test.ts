import { expect, it } from 'vitest';
import type { LottieDocument } from './AnimationSource';
import { type FilteredAnimation, getColorFilters } from './colorFilters';
import * as animations from './index';

/** The colours of a theme. Here, each value is its own name. */
const themeColors = {
  primary: 'primary',
  text: 'text',
  background: 'background',
  backgroundSecondary: 'backgroundSecondary',
  cardSecondary: 'cardSecondary',
  disabled: 'disabled',
  error: 'error',
  button: { text: 'button.text' },
};

// The layers have the names of the original drawings, which are partly German.
it.each([
  { animation: 'HOME', layer: 'Haus_Rahmen Outlines', color: 'button.text' },
  { animation: 'ENJOY', layer: 'Wifi Outlines', color: 'text' },
  { animation: 'COMPLETED', layer: 'Wifi Outlines', color: 'primary' },
  { animation: 'CONNECT_VACUUM', layer: 'Vacuum_Gray', color: 'disabled' },
] as const)('a filter paints the layer $layer of $animation in the theme’s colour $color', (filter) => {
  const { animation, layer, color } = filter;

  expect(getColorFilters(animation, themeColors)).toContainEqual({ keypath: layer, color });
});

it.each<FilteredAnimation>([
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
])('each colour filter for %s finds exactly one layer to paint', (animation) => {
  const layerNames = listLayers(animation);
  const filters = getColorFilters(animation, themeColors);

  expect(filters).not.toEqual([]);
  for (const { keypath } of filters) {
    const matchingLayers = layerNames.filter((name) => name === keypath);
    expect(matchingLayers).toEqual([keypath]);
  }
});

/** Returns the names of all layers. In the file format, a name is called `nm`. */
function listLayers(animation: FilteredAnimation) {
  const animationsByName: Record<FilteredAnimation, LottieDocument> = animations;
  return animationsByName[animation].layers.map(({ nm }) => nm);
}

import { expect, it } from 'vitest';
import type { LottieDocument } from './AnimationSource';
import { type FilteredAnimation, getColorFilters } from './colorFilters';
import {
  COMPLETED,
  CONNECT,
  CONNECT_VACUUM,
  ENJOY,
  ERROR_ANIMATION,
  HOME,
  MAP,
  NO_DEVICE,
  SEARCH,
  SWITCH,
} from './index';

// Each animation consists of layers, such as a house and its door. The app paints them in the colours of the user's theme.
// Many layers have German or French names, because the original drawings do.

/** In this theme, each colour has its own name as its value. */
const theme = {
  primary: 'primary',
  text: 'text',
  background: 'background',
  backgroundSecondary: 'backgroundSecondary',
  cardSecondary: 'cardSecondary',
  disabled: 'disabled',
  error: 'error',
  button: { text: 'button.text' },
};

// Covers each colour of the theme at least once.
it.each<{ animation: FilteredAnimation; layer: string; color: string }>([
  { animation: 'ERROR_ANIMATION', layer: 'plot base', color: 'error' }, // a traffic cone
  { animation: 'ERROR_ANIMATION', layer: 'Calque de forme 5', color: 'cardSecondary' }, // a disc below the cone
  // If the screen has a background picture, this colour is transparent. The picture shines through both layers.
  { animation: 'ERROR_ANIMATION', layer: 'Blanc uni 1', color: 'background' },
  { animation: 'ERROR_ANIMATION', layer: 'ground', color: 'background' },
  { animation: 'HOME', layer: 'Door Outlines', color: 'text' },
  { animation: 'HOME', layer: 'Haus_Rahmen Outlines', color: 'button.text' }, // a line under the roof
  { animation: 'CONNECT_VACUUM', layer: 'Vacuum_Gray', color: 'disabled' },
  // This finger has to cover others behind it, so its colour is never transparent.
  { animation: 'SWITCH', layer: 'Hand_Front_Fill Outlines', color: 'backgroundSecondary' },
  // Layers of the same name can have different colours in two animations.
  { animation: 'ENJOY', layer: 'Wifi Outlines', color: 'text' },
  { animation: 'COMPLETED', layer: 'Wifi Outlines', color: 'primary' },
])(
  'in the animation $animation, the layer $layer has the theme’s colour $color',
  ({ animation, layer, color }) => {
    const filters = getColorFilters(animation, theme).filter(({ keypath }) => keypath === layer);

    expect(filters.map((filter) => filter.color)).toEqual([color]);
  },
);

// The type check fails if a painted animation is missing here.
const documents: Record<FilteredAnimation, LottieDocument> = {
  SEARCH,
  NO_DEVICE,
  CONNECT,
  CONNECT_VACUUM,
  ENJOY,
  COMPLETED,
  HOME,
  SWITCH,
  MAP,
  ERROR_ANIMATION,
};

// A layer that has another name in the animation would keep its original colour.
it.each(Object.keys(documents) as FilteredAnimation[])(
  '%s has exactly one layer of each name that the app paints',
  (animation) => {
    const painted = getColorFilters(animation, theme).map(({ keypath }) => keypath);
    const layers = documents[animation].layers.map(({ nm: name = 'without a name' }) => name);

    expect(painted).not.toEqual([]);
    expect(layers.filter((name) => painted.includes(name)).sort()).toEqual(painted.sort());
  },
);

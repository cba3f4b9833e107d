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

const theme = {
  primary: 'purple',
  text: 'black',
  background: 'white',
  backgroundSecondary: 'ivory',
  cardSecondary: 'beige',
  disabled: 'grey',
  error: 'red',
  button: { text: 'yellow' },
};

it.each<{ animation: FilteredAnimation; layer: string; color: string }>([
  { animation: 'ERROR_ANIMATION', layer: 'plot base', color: 'red' }, // a traffic cone
  { animation: 'ERROR_ANIMATION', layer: 'Calque de forme 5', color: 'beige' }, // a disc below the cone
  { animation: 'ERROR_ANIMATION', layer: 'Blanc uni 1', color: 'white' }, // the background
  { animation: 'ERROR_ANIMATION', layer: 'ground', color: 'white' },
  { animation: 'HOME', layer: 'Door Outlines', color: 'black' },
  { animation: 'HOME', layer: 'Haus_Rahmen Outlines', color: 'yellow' }, // a line under the roof
  { animation: 'CONNECT_VACUUM', layer: 'Vacuum_Gray', color: 'grey' },
  // Layers of the same name can have different colours in two animations.
  { animation: 'ENJOY', layer: 'Wifi Outlines', color: 'black' },
  { animation: 'COMPLETED', layer: 'Wifi Outlines', color: 'purple' },
])('in the animation $animation, the layer $layer is $color', ({ animation, layer, color }) => {
  const filters = getColorFilters(animation, theme).filter(({ keypath }) => keypath === layer);

  expect(filters.map((filter) => filter.color)).toEqual([color]);
});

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

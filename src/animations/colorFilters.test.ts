import { expect, it } from 'vitest';
import type { LottieDocument } from './AnimationSource';
import { type FilteredAnimation, getColorFilters, hasColorFilters } from './colorFilters';
import * as animations from './index';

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
  { animation: 'HOME', layer: 'Haus_Rahmen Outlines', color: 'yellow' }, // a line under the roof
  { animation: 'CONNECT_VACUUM', layer: 'Vacuum_Gray', color: 'grey' },
  // Layers of the same name can have different colours in two animations.
  { animation: 'ENJOY', layer: 'Wifi Outlines', color: 'black' },
  { animation: 'COMPLETED', layer: 'Wifi Outlines', color: 'purple' },
])('in the animation $animation, the layer $layer is $color', ({ animation, layer, color }) => {
  const filters = getColorFilters(animation, theme).filter(({ keypath }) => keypath === layer);

  expect(filters).toEqual([{ keypath: layer, color }]);
});

const documents: Record<FilteredAnimation, LottieDocument> = animations;

const paintedAnimations = Object.keys(animations).filter(hasColorFilters);

it('the app paints the animation of the house', () => {
  expect(paintedAnimations).toContain('HOME');
});

// A layer that has another name in the animation would keep its original colour.
it.each(paintedAnimations)('%s has exactly one layer of each name that the app paints', (animation) => {
  const painted = getColorFilters(animation, theme).map(({ keypath }) => keypath);
  const names = documents[animation].layers.map(({ nm: name }) => name);

  expect(painted).not.toEqual([]);
  for (const layer of painted) expect(names.filter((name) => name === layer)).toEqual([layer]);
});

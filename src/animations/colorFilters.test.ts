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

it.each<{ animation: FilteredAnimation; color: string }>([
  { animation: 'ENJOY', color: 'black' },
  { animation: 'COMPLETED', color: 'purple' },
])('layers of the same name can have a colour of their own: $color in $animation', ({ animation, color }) => {
  const filters = getColorFilters(animation, theme).filter(({ keypath }) => keypath === 'Wifi Outlines');

  expect(filters).toEqual([{ keypath: 'Wifi Outlines', color }]);
});

const documents: Record<FilteredAnimation, LottieDocument> = animations;

// A layer that has another name in the animation would keep its original colour.
it.each(Object.keys(animations).filter(hasColorFilters))(
  'the animation %s has exactly one layer of each name that the app paints',
  (animation) => {
    const painted = getColorFilters(animation, theme).map(({ keypath }) => keypath);
    const names = documents[animation].layers.map(({ nm: name }) => name);

    expect(painted).not.toEqual([]);
    for (const layer of painted) expect(names.filter((name) => name === layer)).toEqual([layer]);
  },
);

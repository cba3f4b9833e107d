import { describe, expect, it } from 'vitest';
import type { LottieDocument } from './AnimationSource';
import { type FilteredAnimation, getColorFilters } from './colorFilters';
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

describe('the app paints', () => {
  it.each<[string, { animation: FilteredAnimation; layer: string; color: string }]>([
    [
      'the frame of a house like the text on buttons',
      { animation: 'HOME', layer: 'Haus_Rahmen Outlines', color: 'yellow' },
    ],
    [
      'the grey parts of a vacuum like disabled controls',
      { animation: 'CONNECT_VACUUM', layer: 'Vacuum_Gray', color: 'grey' },
    ],
    [
      'the traffic cone of an error in the colour for errors',
      { animation: 'ERROR_ANIMATION', layer: 'plot base', color: 'red' },
    ],
  ])('%s', (_, { animation, layer, color }) => {
    expect(findColors(animation, layer)).toEqual([color]);
  });

  it('layers of the same name differently in two animations', () => {
    expect(findColors('ENJOY', 'Wifi Outlines')).toEqual(['black']);
    expect(findColors('COMPLETED', 'Wifi Outlines')).toEqual(['purple']);
  });
});

const documents: Record<FilteredAnimation, LottieDocument> = animations;

// A layer that has another name in the animation would keep its original colour.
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
])('the animation %s has exactly one layer of each name that the app paints', (animation) => {
  const painted = getColorFilters(animation, theme).map(({ keypath }) => keypath);
  const names = documents[animation].layers.map(({ nm: name }) => name);

  expect(painted).not.toEqual([]);
  for (const layer of painted) expect(names.filter((name) => name === layer)).toEqual([layer]);
});

/** Returns the colours in which the app paints the layers with this name. */
const findColors = (animation: FilteredAnimation, layer: string) =>
  getColorFilters(animation, theme)
    .filter(({ keypath }) => keypath === layer)
    .map(({ color }) => color);

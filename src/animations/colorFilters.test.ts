import { describe, expect, it } from 'vitest';
import type { LottieDocument } from './AnimationSource';
import { type FilteredAnimation, getColorFilters } from './colorFilters';
import * as animations from './index';

// Each animation consists of layers, such as a house and its door. The app paints them in the colours of the user's theme.
// Many layers have German names, because the original drawings do.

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
  it('the frame of a house like the text on buttons', () => {
    expect(findColor('HOME', 'Haus_Rahmen Outlines')).toBe('yellow');
  });

  it('the grey parts of a vacuum like disabled controls', () => {
    expect(findColor('CONNECT_VACUUM', 'Vacuum_Gray')).toBe('grey');
  });

  it('layers of the same name differently in two animations', () => {
    expect(findColor('ENJOY', 'Wifi Outlines')).toBe('black');
    expect(findColor('COMPLETED', 'Wifi Outlines')).toBe('purple');
  });
});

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
  const paintedLayers = getColorFilters(animation, theme).map(({ keypath }) => keypath);

  expect(paintedLayers).not.toEqual([]);
  for (const layer of paintedLayers) {
    expect(countLayers(animation, layer), layer).toBe(1);
  }
});

/** Returns the colour in which the app paints a layer. */
function findColor(animation: FilteredAnimation, layer: string) {
  const filters = getColorFilters(animation, theme).filter(({ keypath }) => keypath === layer);
  expect(filters).toHaveLength(1);
  return filters[0]!.color;
}

/** Counts the layers with this name in an animation. */
function countLayers(animation: FilteredAnimation, layer: string): number {
  const animationsByName: Record<FilteredAnimation, LottieDocument> = animations;
  return animationsByName[animation].layers.filter(({ nm: name }) => name === layer).length;
}

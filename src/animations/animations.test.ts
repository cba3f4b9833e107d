import { describe, expect, it, test } from 'vitest';
import type { LottieDocument } from './AnimationSource';
import { type FilteredAnimation, getColorFilters } from './colorFilters';
import * as animations from './index';
import { animationNames, pictureNames } from './testing/exportedNames';

// Finds drawings that were removed or renamed by mistake. Add the names of new ones to `testing/exportedNames.ts`.
test('index.ts exports exactly the listed animations and pictures', () => {
  expect(listExports({ hasLayers: true })).toEqual(animationNames);
  expect(listExports({ hasLayers: false })).toEqual(pictureNames);
});

/** Colour filters paint the layers of an animation in the colours of the current theme. */
describe('the colour filters', () => {
  // A theme with names in place of colours, so that a failure shows which of them was used.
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

  const animationsByName: Record<FilteredAnimation, LottieDocument> = animations;

  // A filter finds its layer by name. If the name is wrong, the layer keeps its original colour in every theme.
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
  ])('each match exactly one layer of the animation %s', (name) => {
    const { layers } = animationsByName[name];
    const filters = getColorFilters(name, colors);

    expect(filters).not.toEqual([]);
    for (const { keypath: layerName } of filters) {
      const layersWithName = layers.filter((layer) => layer.nm === layerName); // `nm` is the name in the file format
      expect(layersWithName, layerName).toHaveLength(1);
    }
  });

  // Examples of layers and their colours. The layers have the names of the original drawings, which are partly German.
  it.each([
    [
      'the frame of the house in the colour of button texts',
      { animation: 'HOME', layer: 'Haus_Rahmen Outlines', color: 'button.text' },
    ],
    [
      'the Wi-Fi waves of ENJOY in the text colour',
      { animation: 'ENJOY', layer: 'Wifi Outlines', color: 'text' },
    ],
    [
      'the Wi-Fi waves of COMPLETED in the primary colour',
      { animation: 'COMPLETED', layer: 'Wifi Outlines', color: 'primary' },
    ],
    [
      'the body of the vacuum in the colour of disabled controls',
      { animation: 'CONNECT_VACUUM', layer: 'Vacuum_Gray', color: 'disabled' },
    ],
  ] as const)('paint %s', (_, { animation, layer, color }) => {
    expect(getColorFilters(animation, colors)).toContainEqual({ keypath: layer, color });
  });
});

/** Returns the names of the exported animations, which have layers, or of the pictures, which have none. */
function listExports({ hasLayers }: { hasLayers: boolean }): string[] {
  return Object.entries(animations)
    .filter(([, value]) => typeof value === 'object' && 'layers' in value === hasLayers)
    .map(([name]) => name)
    .sort();
}

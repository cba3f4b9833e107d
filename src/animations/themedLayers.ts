import { type FilterColors, type FilteredAnimation, getColorFilters } from './colorFilters';
import type { Layer } from './lottie/animation';
import type { Piece } from './lottie/shapes';

/** The light theme's colours, in which animations are stored. Screens replace them with the current theme's colours. */
const LIGHT: FilterColors = {
  primary: '#FFE552',
  text: '#201E33',
  background: '#ECECEC',
  backgroundSecondary: '#ECECEC',
  cardSecondary: '#FFFFFF',
  disabled: '#A6A5AD',
  error: '#EB1773',
  button: { text: '#201E33' },
};

/** Returns a function that creates the layers of an animation, each in the colour that its colour filter sets. */
export function createThemedLayers(animation: FilteredAnimation) {
  const colors = new Map(getColorFilters(animation, LIGHT).map(({ keypath, color }) => [keypath, color]));
  return (nm: string, pieces: readonly Piece[], motion?: Layer['motion']): Layer => ({
    nm,
    color: (colors.get(nm) ?? LIGHT.text) as Layer['color'],
    pieces,
    motion,
  });
}

import { type FilterColors, type FilteredAnimation, getColorFilters } from './colorFilters';
import type { Layer } from './lottie/animation';
import type { Piece } from './lottie/shapes';

/** A document's own colours are those of the light theme; its screens paint them over. */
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

/** Makes layers of an animation that its screens paint: each takes the colour of its role. */
export function paintedLayers(animation: FilteredAnimation) {
  const colors = new Map(getColorFilters(animation, LIGHT).map(({ keypath, color }) => [keypath, color]));
  return (nm: string, pieces: readonly Piece[], motion?: Layer['motion']): Layer => ({
    nm,
    color: (colors.get(nm) ?? LIGHT.text) as Layer['color'],
    pieces,
    motion,
  });
}

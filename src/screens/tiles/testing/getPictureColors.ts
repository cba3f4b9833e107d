/** The colour of a picture's lines while its device is within reach. It doesn't depend on the light. */
const LINES = '#201e33';

const names: Record<string, string> = {
  '#ff0000': 'red',
  '#a6a5ad': 'grey', // stands for lights that are off or out of reach
  '#cac9cb': 'light grey', // stands for white light, because white would be invisible on the white tile
};

/**
 * Returns the colours of the first picture on the page without its usual dark lines, such as "red". On a tile, this is
 * the picture next to the name. Colours without a name here are returned as in "#00ff00".
 */
export const getPictureColors = (): string[] => {
  const picture = document.querySelector('svg')!.outerHTML.toLowerCase();
  const colors = new Set(picture.match(/#[0-9a-f]{6}\b/g));
  colors.delete(LINES);
  return [...colors].map((color) => names[color] ?? color);
};

const names: Record<string, string> = {
  '#201e33': 'black', // the lines of a lamp within reach, whether the lamp is on or off
  '#ff0000': 'red',
  '#a6a5ad': 'grey', // stands for lights that are off or out of reach
  '#cac9cb': 'light grey', // stands for white light, because white would be invisible on the white tile
};

/**
 * Returns the colours of the first picture on the page, such as "red", in alphabetical order. On a tile, this is the
 * picture next to the name. Colours without a name here are returned as in "#00ff00".
 */
export const getPictureColors = (): string[] => {
  const picture = document.querySelector('svg')!.outerHTML.toLowerCase();
  const colors = new Set(picture.match(/#[0-9a-f]{6}\b/g));
  return [...colors].map((color) => names[color] ?? color).sort();
};

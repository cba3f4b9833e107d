/** The lines in the picture of a lamp. They have the same colour whatever the light. */
const OUTLINE = '#201e33';

const names: Record<string, string> = {
  '#ff0000': 'red',
  '#a6a5ad': 'grey', // stands for lights that are off or out of reach
  '#cac9cb': 'light grey', // stands for white light, because white would be invisible on the white tile
};

/**
 * Returns the colours of the first picture on the page, such as "red", without its outline. On a tile, this is the picture
 * next to the name. Colours without a name here are returned as in "#00ff00".
 */
export const getPictureColors = (): string[] => {
  const picture = document.querySelector('svg')?.outerHTML.toLowerCase() ?? '';
  const colors = new Set(picture.match(/#[0-9a-f]{6}\b/g));
  colors.delete(OUTLINE);
  return [...colors].map((color) => names[color] ?? color);
};

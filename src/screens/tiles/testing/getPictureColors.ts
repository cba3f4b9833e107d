/** The lines of the picture of a lamp, whatever its light. */
export const OUTLINE = '#201e33';
export const RED = '#ff0000';
/** Stands for lights that are off or out of reach. */
export const GREY = '#a6a5ad';
/** Stands for white light, because white would be invisible on the white tile. */
export const LIGHT_GREY = '#cac9cb';

/**
 * Returns the colours of the first picture on the page in alphabetical order, such as "#ff0000". On a tile, this is the
 * picture next to the name.
 */
export const getPictureColors = (): string[] => {
  const picture = document.querySelector('svg')?.outerHTML.toLowerCase() ?? '';
  return [...new Set(picture.match(/#[0-9a-f]{6}\b/g))].sort();
};

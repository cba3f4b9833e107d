/**
 * Returns the colours of the first picture on the page in alphabetical order, such as "#ff0000". On a tile, this is the
 * picture next to the name.
 */
export const getPictureColors = (): string[] => {
  const picture = document.querySelector('svg')?.outerHTML.toLowerCase() ?? '';
  return [...new Set(picture.match(/#[0-9a-f]{6}\b/g))].sort();
};

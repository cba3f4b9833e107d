/** The names that tests use for colours in the pictures of tiles. */
const colorNames = new Map([
  ['#ff0000', 'red'],
  ['#A6A5AD', 'grey'], // no light, or no connection
  ['#cac9cb', 'light grey'],
]);

/** Returns the colour of the picture at the left end of a tile, or "none" if it has only outlines. */
export function getPictureColor(): string {
  const shapes = [...document.querySelector('svg')!.querySelectorAll('[fill], [stroke]')];
  const colors = shapes.flatMap((shape) => [shape.getAttribute('fill'), shape.getAttribute('stroke')]);
  const names = new Set(colors.flatMap((color) => colorNames.get(color ?? '') ?? []));
  if (names.size > 1) throw new Error(`The picture has several colours: ${[...names].join(', ')}`);
  return [...names][0] ?? 'none';
}

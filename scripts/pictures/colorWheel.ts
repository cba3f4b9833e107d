import { around, type Drawing } from './svg.ts';

const RADIUS = 120;

const pointAt = (degrees: number) => {
  const angle = (degrees * Math.PI) / 180;
  // The point is outside the picture, so that the sectors also fill the corners.
  return `${RADIUS + 2 * RADIUS * Math.cos(angle)} ${RADIUS + 2 * RADIUS * Math.sin(angle)}`;
};

/** A sector in a pure colour for each degree. Each one overlaps the next, so that there are no gaps. */
const sectors = Array.from(
  { length: 360 },
  (_, degree) =>
    `<path d="M${RADIUS} ${RADIUS}L${pointAt(degree - 0.5)}L${pointAt(degree + 1.5)}z" fill="hsl(${degree} 100% 50%)"/>`,
);

/** All colours, paler towards the middle. Components that show this square picture have to make it round. */
export const colorWheel: Drawing = {
  width: 2 * RADIUS,
  height: 2 * RADIUS,
  content: `<defs>${around('pale', 0.5, 0.5, 0.5, [0, '#ffffff'], [1, '#ffffff', 0])}</defs>
    ${sectors.join('')}<rect width="${2 * RADIUS}" height="${2 * RADIUS}" fill="url(#pale)"/>`,
};

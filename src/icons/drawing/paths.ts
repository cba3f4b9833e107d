/*
 * Turns outlines into path data, so that even an icon made of several elements can be drawn as one
 * path. The shape helpers return closed subpaths with an absolute start, and `toPathData` joins
 * such pieces into a single string.
 */
import type { IconNode } from 'lucide';

/** An outline as path data, or a Lucide icon (ISC licence) on its grid of 24. */
export type Outline = string | IconNode;

const number = (value: string | number | undefined) => Number(value ?? 0);

export const circle = (x: number, y: number, r: number) => ellipse(x, y, r, r);

/**
 * An arc can't end where it starts, so two half arcs go around.
 */
export const ellipse = (x: number, y: number, rx: number, ry: number) =>
  `M${x - rx} ${y}a${rx} ${ry} 0 1 1 ${2 * rx} 0a${rx} ${ry} 0 1 1 ${-2 * rx} 0Z`;

export function rect(x: number, y: number, width: number, height: number, r = 0): string {
  if (r === 0) return `M${x} ${y}h${width}v${height}h${-width}Z`;
  const corner = (dx: number, dy: number) => `a${r} ${r} 0 0 1 ${dx} ${dy}`;
  // Each straight side loses `r` at both ends: 22 × 32 with `r` 5 leaves 12 across and 22 down. If
  // `r` exceeded half the shorter side, a length would become negative.
  const [across, down] = [width - 2 * r, height - 2 * r];
  return `M${x + r} ${y}h${across}${corner(r, r)}v${down}${corner(-r, r)}h${-across}${corner(-r, -r)}v${-down}${corner(r, -r)}Z`;
}

/** Makes the first command of path data absolute, so that it can be appended to other path data. */
const absoluteStart = (d: string) =>
  d.replace(
    /^m(-?\d*\.?\d+)[ ,]?(-?\d*\.?\d+)(?=([^a-zA-Z]?))/,
    (_start, x, y, points) => `M${x} ${y}${points && 'l'}`,
  );

export function toPathData(outline: Outline): string {
  if (typeof outline === 'string') return outline;
  return outline
    .map(([tag, at]) => {
      switch (tag) {
        case 'path':
          // A relative start would count from the end of the previous element once the pieces are
          // joined.
          return absoluteStart(String(at.d));
        case 'circle':
          return circle(number(at.cx), number(at.cy), number(at.r));
        case 'ellipse':
          return ellipse(number(at.cx), number(at.cy), number(at.rx), number(at.ry));
        case 'rect':
          return rect(number(at.x), number(at.y), number(at.width), number(at.height), number(at.rx));
        case 'line':
          return `M${at.x1} ${at.y1}L${at.x2} ${at.y2}`;
        case 'polyline':
          return `M${at.points}`;
        default:
          throw new Error(`An icon contains the unknown shape "${tag}"`);
      }
    })
    .join('');
}

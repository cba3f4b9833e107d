import type { IconColors } from '../IconProps';
import { circle, type Outline, toPathData } from './paths';

/** A fixed colour such as "#FFFFFF", or the name of the icon's prop that contains the colour. */
export type Paint = keyof IconColors | `#${string}`;

export interface Shape {
  d: string;
  fill?: Paint;
  line?: Paint;
  width?: number;
  opacity?: number;
  transform?: string;
}

/** Returns an outline with round ends and corners. By default, it is 2 points thick at the drawing's original size. */
/* @__NO_SIDE_EFFECTS__ */
export const line = (outline: Outline, paint: Paint = 'iconColor', width = 2): Shape => ({
  d: toPathData(outline),
  line: paint,
  width,
});

/* @__NO_SIDE_EFFECTS__ */
export const fill = (outline: Outline, paint: Paint = 'iconColor', opacity?: number): Shape => ({
  d: toPathData(outline),
  fill: paint,
  opacity,
});

/* @__NO_SIDE_EFFECTS__ */
export const area = (outline: Outline, paint: Paint, border: Paint = 'iconColor', width = 2): Shape => ({
  ...line(outline, border, width),
  fill: paint,
});

/** Moves and scales shapes. Their lines keep their thickness. */
/* @__NO_SIDE_EFFECTS__ */
export const place = (shapes: readonly Shape[], x: number, y: number, scale = 1): Shape[] =>
  shapes.map((shape) => ({
    ...shape,
    width: shape.width && shape.width / scale,
    transform: `translate(${x} ${y}) scale(${scale}) ${shape.transform ?? ''}`.trim(),
  }));

/** Returns a disc with a symbol in the middle. The symbol is drawn on a grid of 24 × 24. */
/* @__NO_SIDE_EFFECTS__ */
export function onDisc(
  symbol: readonly Shape[],
  size: number,
  scale = 1,
  disc: Paint = 'backgroundColor',
): Shape[] {
  const margin = (size - 24 * scale) / 2;
  return [fill(circle(size / 2, size / 2, size / 2), disc), ...place(symbol, margin, margin, scale)];
}

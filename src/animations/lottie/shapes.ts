import { outlinesOf } from './outlines';
import { isTrack, type Motion, type Moving, type Point, property, still, transform } from './tracks';

/** Two more digits say how opaque it is. */
export type Color = `#${string}`;
/** A shape that still waits for the colour of its layer. */
export type Piece = (color: Color) => unknown;

/** From 0 to 1, rounded up: a player cuts off what 255 of them have behind the point. */
const channels = (color: Color) =>
  (color.match(/[0-9a-f]{2}/gi) ?? []).map(
    (channel) => Math.ceil((Number.parseInt(channel, 16) / 255) * 1e6) / 1e6,
  );

/** Things that move and fade together. */
export const together =
  (pieces: readonly Piece[], motion: Motion = {}): Piece =>
  (color) => ({
    ty: 'gr',
    it: [...pieces.map((piece) => piece(color)), { ty: 'tr', ...transform(motion) }],
  });

/** Outlines without a paint, for one that they share; a moving outline is a single one that keeps the number of its corners. */
export const paths = (d: Moving<string>): Piece[] =>
  isTrack(d)
    ? [() => ({ ty: 'sh', d: 1, ks: property(d, (at) => outlinesOf(at)[0]) })]
    : outlinesOf(d).map((outline) => () => ({ ty: 'sh', d: 1, ks: still(outline) }));

const isList = (outline: Moving<string> | readonly Piece[]): outline is readonly Piece[] =>
  Array.isArray(outline);

const group = (outline: Moving<string> | readonly Piece[], paint: readonly Piece[], motion?: Motion): Piece =>
  together([...(isList(outline) ? outline : paths(outline)), ...paint], motion);

/** A circle that can grow; it takes the place of path data. */
export const disc = ([x, y]: Point, diameter: Moving<number>): Piece[] => [
  () => ({ ty: 'el', d: 1, p: still([x, y]), s: property(diameter, (value) => [value, value]) }),
];

/** A rectangle by its middle, as the design tools keep it; corners rounder than half a side make a circle. */
export const box = ([x, y]: Point, [width, height]: Point, round = 0): Piece[] => [
  () => ({ ty: 'rc', d: 1, p: still([x, y]), s: still([width, height]), r: still(round) }),
];

interface PaintOptions {
  /** In place of the layer's colour. */
  color?: Moving<Color>;
  /** In per cent. */
  opacity?: Moving<number>;
  /** Of the shape as a whole. */
  motion?: Motion;
}

interface FillOptions extends PaintOptions {
  /** What is drawn the other way round is a hole; else whatever lies inside another outline is one. */
  hole?: 'reversed' | 'inside';
}

export const filled = (
  outline: Moving<string> | readonly Piece[],
  { color: own, opacity = 100, hole = 'inside', motion }: FillOptions = {},
): Piece =>
  group(
    outline,
    [
      (color) => ({
        ty: 'fl',
        c: property(own ?? color, channels),
        o: property(opacity),
        r: hole === 'inside' ? 2 : 1,
        bm: 0,
      }),
    ],
    motion,
  );

interface GradientOptions {
  /** Radial: from the centre to any point of the rim. */
  type: 'linear' | 'radial';
  from: Point;
  to: Point;
  /** Where the colour stands, and how opaque it is there, from 0 to 1. */
  stops: readonly (readonly [offset: number, opacity: number])[];
  opacity?: number;
}

/** One colour that comes and goes. */
export const shaded = (d: string, { type, from, to, stops, opacity = 100 }: GradientOptions): Piece =>
  group(d, [
    (color) => {
      const rgb = channels(color);
      const colors = stops.flatMap(([offset]) => [offset, ...rgb]);
      return {
        ty: 'gf',
        t: type === 'linear' ? 1 : 2,
        s: still([...from]),
        e: still([...to]),
        g: { p: stops.length, k: still([...colors, ...stops.flat()]) },
        o: still(opacity),
        r: 1,
      };
    },
  ]);

interface StrokeOptions extends PaintOptions {
  width?: number;
  /** How much of the line is drawn, in per cent from its start. */
  drawn?: Moving<number>;
  /** How much of its beginning is left out. */
  undrawn?: Moving<number>;
  ends?: 'round' | 'plain';
}

export const stroked = (
  d: string,
  { color: own, opacity = 100, width = 5, drawn, undrawn = 0, ends = 'round', motion }: StrokeOptions = {},
): Piece =>
  group(
    d,
    [
      ...(drawn === undefined
        ? []
        : [() => ({ ty: 'tm', s: property(undrawn), e: property(drawn), o: still(0), m: 1 })]),
      (color) => ({
        ty: 'st',
        c: property(own ?? color, channels),
        o: property(opacity),
        w: still(width),
        ...(ends === 'round' ? { lc: 2, lj: 2 } : { lc: 1, lj: 1, ml: 4 }),
        bm: 0,
      }),
    ],
    motion,
  );

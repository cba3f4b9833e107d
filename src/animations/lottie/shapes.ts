import { outlinesOf } from './outlines';
import { type Animatable, constant, isTrack, type Motion, type Point, property, transform } from './tracks';

/** "#rrggbb", optionally with two more digits for the opacity. */
export type Color = `#${string}`;
/** Creates a shape in the colour of its layer. */
export type Piece = (color: Color) => unknown;

/** Returns the channels from 0 to 1, rounded up, because players multiply them by 255 and cut off the decimals. */
const channels = (color: Color) =>
  (color.match(/[0-9a-f]{2}/gi) ?? []).map(
    (channel) => Math.ceil((Number.parseInt(channel, 16) / 255) * 1e6) / 1e6,
  );

export const group =
  (pieces: readonly Piece[], motion: Motion = {}): Piece =>
  (color) => ({
    ty: 'gr',
    it: [...pieces.map((piece) => piece(color)), { ty: 'tr', ...transform(motion) }],
  });

/**
 * Returns outlines without a fill or stroke, to be painted together. If the path changes over time, it must be a single
 * outline with the same number of corners in each key frame.
 */
export const paths = (d: Animatable<string>): Piece[] =>
  isTrack(d)
    ? [() => ({ ty: 'sh', d: 1, ks: property(d, (at) => outlinesOf(at)[0]) })]
    : outlinesOf(d).map((outline) => () => ({ ty: 'sh', d: 1, ks: constant(outline) }));

const isList = (outline: Animatable<string> | readonly Piece[]): outline is readonly Piece[] =>
  Array.isArray(outline);

const paintedGroup = (
  outline: Animatable<string> | readonly Piece[],
  paint: readonly Piece[],
  motion?: Motion,
): Piece => group([...(isList(outline) ? outline : paths(outline)), ...paint], motion);

/** A circle that can be used in place of path data. */
export const disc = ([x, y]: Point, diameter: Animatable<number>): Piece[] => [
  () => ({ ty: 'el', d: 1, p: constant([x, y]), s: property(diameter, (value) => [value, value]) }),
];

/** A rectangle, given by its middle and size, as in the design tools. A large `round` turns a square into a circle. */
export const box = ([x, y]: Point, [width, height]: Point, round = 0): Piece[] => [
  () => ({ ty: 'rc', d: 1, p: constant([x, y]), s: constant([width, height]), r: constant(round) }),
];

interface PaintOptions {
  /** Replaces the colour of the layer. */
  color?: Animatable<Color>;
  /** In percent. */
  opacity?: Animatable<number>;
  motion?: Motion;
}

interface FillOptions extends PaintOptions {
  /** Which outlines are holes: those inside another outline (`evenodd`), or only those drawn in reverse (`nonzero`). */
  fillRule?: 'nonzero' | 'evenodd';
}

export const filled = (
  outline: Animatable<string> | readonly Piece[],
  { color: own, opacity = 100, fillRule = 'evenodd', motion }: FillOptions = {},
): Piece =>
  paintedGroup(
    outline,
    [
      (color) => ({
        ty: 'fl',
        c: property(own ?? color, channels),
        o: property(opacity),
        r: fillRule === 'evenodd' ? 2 : 1,
        bm: 0,
      }),
    ],
    motion,
  );

interface GradientOptions {
  /** A radial gradient runs from the centre to any point on the rim. */
  type: 'linear' | 'radial';
  from: Point;
  to: Point;
  /** The position of each stop and the opacity of the colour there, both from 0 to 1. */
  stops: readonly (readonly [offset: number, opacity: number])[];
  opacity?: number;
}

/** A gradient of one colour, in which only the opacity changes. */
export const gradient = (d: string, { type, from, to, stops, opacity = 100 }: GradientOptions): Piece =>
  paintedGroup(d, [
    (color) => {
      const rgb = channels(color);
      const colors = stops.flatMap(([offset]) => [offset, ...rgb]);
      return {
        ty: 'gf',
        t: type === 'linear' ? 1 : 2,
        s: constant([...from]),
        e: constant([...to]),
        g: { p: stops.length, k: constant([...colors, ...stops.flat()]) },
        o: constant(opacity),
        r: 1,
      };
    },
  ]);

interface StrokeOptions extends PaintOptions {
  width?: number;
  /** How much of the line is drawn, in percent from its start. */
  drawn?: Animatable<number>;
  /** How much of the line is left out at its start, in percent. */
  undrawn?: Animatable<number>;
  ends?: 'round' | 'plain';
}

export const stroked = (
  d: string,
  { color: own, opacity = 100, width = 5, drawn, undrawn = 0, ends = 'round', motion }: StrokeOptions = {},
): Piece =>
  paintedGroup(
    d,
    [
      ...(drawn === undefined
        ? []
        : [() => ({ ty: 'tm', s: property(undrawn), e: property(drawn), o: constant(0), m: 1 })]),
      (color) => ({
        ty: 'st',
        c: property(own ?? color, channels),
        o: property(opacity),
        w: constant(width),
        ...(ends === 'round' ? { lc: 2, lj: 2 } : { lc: 1, lj: 1, ml: 4 }),
        bm: 0,
      }),
    ],
    motion,
  );

/*
 * Turns SVG path strings into the nested objects that Lottie players read. `filled`, `glowing` and
 * `stroked` return functions that wait for a colour; `animation` hands each layer to `toLayer`,
 * which calls them with the layer's colour. Values that may move go through `property`, which
 * writes either a fixed value or key frames. Path data goes through `outlinesOf`, which uses
 * `toCurve` for each segment and `closeOutline` at each end. `UNMOVED` and `HANDLES` go into the
 * documents by reference, so changing them inside one document would change the others.
 */
import svgpath from 'svgpath';
import type { LottieDocument, LottieLayer } from './AnimationSource';

/** Builds Lottie documents from path data and a few motions. */

export type Point = readonly [number, number];
type Easing = 'smooth' | 'steady' | 'jump';
/**
 * `property` writes the keys in the given order without sorting them, so list the frames in
 * ascending order.
 */
export interface Track<Value> {
  keys: readonly (readonly [frame: number, value: Value])[];
  easing: Easing;
}
type Moving<Value> = Value | Track<Value>;

/** A value that eases from one key frame to the next. */
export const track = <Value>(...keys: (readonly [number, Value])[]): Track<Value> => ({
  keys,
  easing: 'smooth',
});
export const steady = <Value>(...keys: (readonly [number, Value])[]): Track<Value> => ({
  keys,
  easing: 'steady',
});
/**
 * Holds each value until the next key: `jump([0, 0], [30, 100])` stays at 0 before frame 30 and is
 * 100 from there on.
 */
export const jump = <Value>(...keys: (readonly [number, Value])[]): Track<Value> => ({
  keys,
  easing: 'jump',
});

/**
 * `o` leaves a key and `i` reaches the next one; x is the share of time and y the share of the
 * change. The `smooth` handles are flat at both ends, the `steady` ones give a straight line, and
 * `h` holds the value.
 */
const HANDLES = {
  smooth: { o: { x: [0.4], y: [0] }, i: { x: [0.6], y: [1] } },
  steady: { o: { x: [0], y: [0] }, i: { x: [1], y: [1] } },
  jump: { h: 1 },
};

function property<Value>(value: Moving<Value>, write: (value: Value) => unknown = (plain) => plain) {
  if (!isTrack(value)) return { a: 0, k: write(value) };
  const last = value.keys.length - 1;
  // Key values are lists, so a plain 40 is written as [40], while a pair stays as it is. The last
  // key gets no handles, because no stretch begins there.
  const k = value.keys.map(([t, at], index) => {
    const written = write(at);
    return { t, s: Array.isArray(written) ? written : [written], ...(index < last && HANDLES[value.easing]) };
  });
  return { a: 1, k };
}
/**
 * Both names are needed: `'keys' in [0, 0]` is true, since arrays have a `keys` method. Only
 * `easing` tells a point from a track.
 */
const isTrack = <Value>(value: Moving<Value>): value is Track<Value> =>
  typeof value === 'object' && value !== null && 'keys' in value && 'easing' in value;

/**
 * `v` holds absolute corners; `i` and `o` hold handles relative to the corner at the same index.
 * The three lists must stay equally long.
 */
interface Outline {
  v: Point[];
  i: Point[];
  o: Point[];
  c: boolean;
}

/** Lottie keeps, for each corner, the handles that reach it and leave it. */
function outlinesOf(d: string): Outline[] {
  // After these conversions only M, L, H, V, C, Q and Z remain. `x` and `y` are the position
  // before the segment.
  const outlines: Outline[] = [];
  svgpath(d)
    .abs()
    .unshort()
    .unarc()
    .iterate((segment, _index, x, y) => {
      const [command, ...numbers] = segment as [string, ...number[]];
      // Undefined at the first M, which is the one branch that doesn't use it.
      const outline = outlines.at(-1)!;
      if (command === 'M') {
        outlines.push({ v: [[numbers[0]!, numbers[1]!]], i: [[0, 0]], o: [[0, 0]], c: false });
      } else if (command === 'Z') {
        closeOutline(outline);
      } else {
        const [x1, y1, x2, y2, endX, endY] = toCurve(command, numbers, x, y);
        // The previous corner got a zero outgoing handle as a placeholder, which is filled in now.
        // `M10 10C20 10 30 20 30 30` gives the first corner the outgoing handle [10, 0] and the
        // second the incoming handle [0, -10].
        outline.o[outline.o.length - 1] = [round(x1 - x), round(y1 - y)];
        outline.v.push([round(endX), round(endY)]);
        outline.i.push([round(x2 - endX), round(y2 - endY)]);
        outline.o.push([0, 0]);
      }
    });
  return outlines;
}

const round = (value: number) => Math.round(value * 100) / 100;

function toCurve(
  command: string,
  n: number[],
  x: number,
  y: number,
): [number, number, number, number, number, number] {
  // A straight line has its control points on its ends, so both relative handles become zero.
  const point = (endX: number, endY: number): ReturnType<typeof toCurve> => [x, y, endX, endY, endX, endY];
  switch (command) {
    case 'H':
      return point(n[0]!, y);
    case 'V':
      return point(x, n[0]!);
    case 'L':
      return point(n[0]!, n[1]!);
    case 'Q': {
      const [cx, cy, endX, endY] = n as [number, number, number, number];
      // A quadratic curve equals a cubic one whose control points lie two thirds of the way to the
      // single control point. From 0 to 12 with the control at 9, they are 6 and 10.
      const toward = (from: number, to: number) => from + (2 / 3) * (to - from);
      return [toward(x, cx), toward(y, cy), toward(endX, cx), toward(endY, cy), endX, endY];
    }
    default:
      return n as ReturnType<typeof toCurve>;
  }
}

/** A path that returns to its start by itself must not keep the start twice. */
function closeOutline(outline: Outline): void {
  outline.c = true;
  const [[startX, startY], [endX, endY]] = [outline.v[0]!, outline.v.at(-1)!];
  // The tolerance absorbs rounding. An outline with one corner would match itself and end up
  // empty, so it is left alone.
  if (outline.v.length < 2 || Math.hypot(startX - endX, startY - endY) > 0.05) return;
  outline.v.pop();
  outline.o.pop();
  // The dropped end was reached by a handle that the first corner now needs, or the last curve
  // would lose its shape.
  outline.i[0] = outline.i.pop()!;
}

type Color = `#${string}`;
/** A shape that still waits for the colour of its layer. */
export type Piece = (color: Color) => unknown;

/**
 * Reads exactly six digits after the "#": `#ff8000` becomes [1, 0.502, 0].
 */
const channels = (color: Color) =>
  [1, 3, 5].map((at) => Math.round((Number.parseInt(color.slice(at, at + 2), 16) / 255) * 1000) / 1000);
const still = (k: unknown) => ({ a: 0, k });
const UNMOVED = {
  ty: 'tr',
  a: still([0, 0]),
  p: still([0, 0]),
  s: still([100, 100]),
  r: still(0),
  o: still(100),
};

/**
 * Order matters: paint applies to the outlines before it, and the group's transform comes last.
 */
const group = (d: string, ...paint: unknown[]) => ({
  ty: 'gr',
  it: [...outlinesOf(d).map((outline) => ({ ty: 'sh', d: 1, ks: still(outline) })), ...paint, UNMOVED],
});

interface PaintOptions {
  /** In place of the layer's colour. */
  color?: Color;
  /** In per cent. */
  opacity?: Moving<number>;
}

export const filled =
  (d: string, { color: own, opacity = 100 }: PaintOptions = {}): Piece =>
  (color) =>
    group(d, { ty: 'fl', c: still(channels(own ?? color)), o: property(opacity), r: 2, bm: 0 });

/** A glow that fades from its centre to nothing. */
export const glowing =
  ([x, y]: Point, radius: number, opacity = 100): Piece =>
  (color) => {
    // The gradient lists two stops of the same colour, then their opacities: 1 at the centre, 0 at
    // the radius. The square path just encloses that circle, so its edges don't show.
    const rgb = channels(color);
    return group(`M${x - radius} ${y - radius}h${2 * radius}v${2 * radius}h${-2 * radius}Z`, {
      ty: 'gf',
      t: 2,
      s: still([x, y]),
      e: still([x + radius, y]),
      g: { p: 2, k: still([0, ...rgb, 1, ...rgb, 0, 1, 1, 0]) },
      o: still(opacity),
      r: 1,
    });
  };

interface StrokeOptions extends PaintOptions {
  width?: number;
  /** How much of the line is drawn, in per cent from its start. */
  drawn?: Moving<number>;
}

/**
 * The trim entry is added only if `drawn` is given, and comes before the stroke so that it
 * shortens the line being painted.
 */
export const stroked =
  (d: string, { color: own, opacity = 100, width = 5, drawn }: StrokeOptions = {}): Piece =>
  (color) =>
    group(
      d,
      ...(drawn === undefined ? [] : [{ ty: 'tm', s: still(0), e: property(drawn), o: still(0), m: 1 }]),
      {
        ty: 'st',
        c: still(channels(own ?? color)),
        o: property(opacity),
        w: still(width),
        lc: 2,
        lj: 2,
        bm: 0,
      },
    );

interface Motion {
  /** What the layer turns and grows about. */
  pivot?: Point;
  offset?: Moving<Point>;
  /** In degrees, clockwise. */
  turn?: Moving<number>;
  /** In per cent. */
  scale?: Moving<number>;
  opacity?: Moving<number>;
}

export interface Layer {
  nm: string;
  color: Color;
  /** The first one lies on top. */
  pieces: readonly Piece[];
  motion?: Motion;
}

interface Sheet {
  width?: number;
  height?: number;
  /** Length of the loop, at 60 frames a second. */
  frames: number;
}

/**
 * Layers are numbered from 1 in list order and last as long as the document. Without a height the
 * canvas is square.
 */
export function animation(
  nm: string,
  { width = 208, height = width, frames }: Sheet,
  layers: readonly Layer[],
): LottieDocument {
  return {
    v: '5.7.5',
    fr: 60,
    ip: 0,
    op: frames,
    w: width,
    h: height,
    nm,
    ddd: 0,
    assets: [],
    layers: layers.map((layer, index) => toLayer(layer, index + 1, frames)),
    markers: [],
  };
}

function toLayer({ nm, color, pieces, motion = {} }: Layer, ind: number, op: number): LottieLayer {
  // The defaults leave the layer where its paths put it. The position is pivot plus offset, so a
  // pivot alone moves nothing: pivot [150, 172] with offset [0, -8] gives [150, 164].
  const { pivot = [0, 0], offset = [0, 0], turn = 0, scale = 100, opacity = 100 } = motion;
  return {
    ddd: 0,
    ind,
    ty: 4,
    nm,
    sr: 1,
    st: 0,
    ip: 0,
    op,
    bm: 0,
    ao: 0,
    ks: {
      a: still([...pivot]),
      p: property<Point>(offset, ([x, y]) => [pivot[0] + x, pivot[1] + y]),
      r: property(turn),
      s: property(scale, (value) => [value, value]),
      o: property(opacity),
    },
    shapes: pieces.map((piece) => piece(color)),
  };
}

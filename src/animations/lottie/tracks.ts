export type Point = readonly [number, number];

/**
 * The easing curve from one key frame to the next, as the two control points of a CSS `cubic-bezier()`. Each point is a
 * time from 0 to 1 and a progress. If a progress is above 1 or below 0, the value overshoots before it settles.
 */
export type Curve = readonly [leaving: Point, reaching: Point];
type Easing = 'smooth' | 'linear' | 'hold' | Curve;

/** A key frame. Its own easing, if it has one, applies up to the next key frame. */
type Keyframe<Value> = readonly [frame: number, value: Value, easing?: Easing];

export interface Track<Value> {
  keys: readonly Keyframe<Value>[];
  easing: Easing;
}
export type Animatable<Value> = Value | Track<Value>;

const tracksWith =
  (easing: Easing) =>
  <Value>(...keys: Keyframe<Value>[]): Track<Value> => ({ keys, easing });

/** Creates a value that eases smoothly from one key frame to the next. */
export const track = tracksWith('smooth');
export const linear = tracksWith('linear');
export const hold = tracksWith('hold');

/** The same motion as `linear`, with the control points that design tools export. */
export const LINEAR_CURVE: Curve = [
  [0.25, 0.25],
  [0.75, 0.75],
];

const handles = ([[leaveX, leaveY], [reachX, reachY]]: Curve) => ({
  o: { x: [leaveX], y: [leaveY] },
  i: { x: [reachX], y: [reachY] },
});

function easeOf(easing: Easing) {
  switch (easing) {
    case 'hold':
      return { h: 1 };
    case 'smooth':
      return handles([
        [0.4, 0],
        [0.6, 1],
      ]);
    case 'linear':
      return handles([
        [0, 0],
        [1, 1],
      ]);
    default:
      return handles(easing);
  }
}

export const isTrack = <Value>(value: Animatable<Value>): value is Track<Value> =>
  typeof value === 'object' && value !== null && 'keys' in value && 'easing' in value;

/** Creates a track with the same value at each of `frames`, like those that design tools export. */
export const constantTrack = <Value>(frames: readonly number[], value: Value): Track<Value> =>
  linear(...frames.map((frame) => [frame, value] as const));

export const constant = (k: unknown) => ({ a: 0, k });

/** Converts a constant or animated value to the Lottie format. */
export function property<Value>(
  value: Animatable<Value>,
  write: (value: Value) => unknown = (plain) => plain,
) {
  if (!isTrack(value)) return constant(write(value));
  const last = value.keys.length - 1;
  const k = value.keys.map(([t, at, easing = value.easing], index) => {
    const written = write(at);
    return { t, s: Array.isArray(written) ? written : [written], ...(index < last && easeOf(easing)) };
  });
  return { a: 1, k };
}

export interface Motion {
  /** The point around which the shape turns and grows. */
  pivot?: Point;
  /** Where to move the pivot. By default, it stays where it is. */
  at?: Animatable<Point>;
  /** Moves the pivot by a distance. Ignored if `at` is set. */
  offset?: Animatable<Point>;
  /** In degrees, clockwise. */
  rotation?: Animatable<number>;
  /** In percent. */
  scale?: Animatable<number>;
  opacity?: Animatable<number>;
}

export function transform({
  pivot = [0, 0],
  at,
  offset = [0, 0],
  rotation = 0,
  scale = 100,
  opacity = 100,
}: Motion) {
  return {
    a: constant([...pivot]),
    p: at
      ? property<Point>(at, (point) => [...point])
      : property<Point>(offset, ([x, y]) => [pivot[0] + x, pivot[1] + y]),
    r: property(rotation),
    s: property(scale, (value) => [value, value]),
    o: property(opacity),
  };
}

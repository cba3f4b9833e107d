export type Point = readonly [number, number];

/**
 * The curve from one key frame to the next, by its two handles: time across, change upwards, both from 0
 * to 1. Beyond 1 or below 0 the value overshoots before it settles.
 */
export type Curve = readonly [leaving: Point, reaching: Point];
type Easing = 'smooth' | 'steady' | 'jump' | Curve;

/** A key frame may ease into the next one in its own way. */
type Key<Value> = readonly [frame: number, value: Value, easing?: Easing];

export interface Track<Value> {
  keys: readonly Key<Value>[];
  easing: Easing;
}
export type Moving<Value> = Value | Track<Value>;

const tracksWith =
  (easing: Easing) =>
  <Value>(...keys: Key<Value>[]): Track<Value> => ({ keys, easing });

/** A value that eases from one key frame to the next. */
export const track = tracksWith('smooth');
export const steady = tracksWith('steady');
export const jump = tracksWith('jump');

/** As steady as `steady`, in the handles that the design tools write. */
export const EVEN: Curve = [
  [0.25, 0.25],
  [0.75, 0.75],
];

const handles = ([[leaveX, leaveY], [reachX, reachY]]: Curve) => ({
  o: { x: [leaveX], y: [leaveY] },
  i: { x: [reachX], y: [reachY] },
});

function easeOf(easing: Easing) {
  switch (easing) {
    case 'jump':
      return { h: 1 };
    case 'smooth':
      return handles([
        [0.4, 0],
        [0.6, 1],
      ]);
    case 'steady':
      return handles([
        [0, 0],
        [1, 1],
      ]);
    default:
      return handles(easing);
  }
}

export const isTrack = <Value>(value: Moving<Value>): value is Track<Value> =>
  typeof value === 'object' && value !== null && 'keys' in value && 'easing' in value;

/** A thing that the design tools have keyed over and over in one place. */
export const unmoved = <Value>(frames: readonly number[], value: Value): Track<Value> =>
  steady(...frames.map((frame) => [frame, value] as const));

export const still = (k: unknown) => ({ a: 0, k });

/** A value as the document stores it, standing or moving. */
export function property<Value>(value: Moving<Value>, write: (value: Value) => unknown = (plain) => plain) {
  if (!isTrack(value)) return still(write(value));
  const last = value.keys.length - 1;
  const k = value.keys.map(([t, at, easing = value.easing], index) => {
    const written = write(at);
    return { t, s: Array.isArray(written) ? written : [written], ...(index < last && easeOf(easing)) };
  });
  return { a: 1, k };
}

export interface Motion {
  /** What it turns and grows about. */
  pivot?: Point;
  /** Where the pivot comes to lie; without it where it is. */
  at?: Moving<Point>;
  /** From there. */
  offset?: Moving<Point>;
  /** In degrees, clockwise. */
  turn?: Moving<number>;
  /** In per cent. */
  scale?: Moving<number>;
  opacity?: Moving<number>;
}

export function transform({
  pivot = [0, 0],
  at,
  offset = [0, 0],
  turn = 0,
  scale = 100,
  opacity = 100,
}: Motion) {
  return {
    a: still([...pivot]),
    p: at
      ? property<Point>(at, (point) => [...point])
      : property<Point>(offset, ([x, y]) => [pivot[0] + x, pivot[1] + y]),
    r: property(turn),
    s: property(scale, (value) => [value, value]),
    o: property(opacity),
  };
}

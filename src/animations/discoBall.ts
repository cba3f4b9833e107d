import { circle } from '#/icons/drawing/paths';
import { composition } from './lottie/animation';
import { type LayerDraft, shapes } from './lottie/layers';
import { type Color, filled } from './lottie/shapes';
import { type Motion, steady, unmoved } from './lottie/tracks';

/** The lights rest between the first and the second of each pair, and move on to the next. */
const STOPS = [
  [0, 3],
  [7, 10],
  [14, 17],
  [20, 23],
  [27, 30],
  [34, 37],
] as const;

const MIDDLE = 13;
const RIB = 0.8;
/** Where the rows begin and end, from top to bottom; the columns reach as far from the middle. */
const EDGES = [1.3, 7, 13, 19, 24.7];

/** A facet narrows towards the rim like everything on a ball. */
function facet(row: number, column: number): string {
  const [top, bottom] = [EDGES[row]! + RIB, EDGES[row + 1]! - RIB];
  const [left, right] = [EDGES[column - 1]! + RIB, EDGES[column]! - RIB];
  const across = (x: number, y: number) => {
    const width = Math.sqrt(1 - ((y - MIDDLE) / MIDDLE) ** 2);
    return (MIDDLE + (x - MIDDLE) * width).toFixed(2);
  };
  const middle = (top + bottom) / 2;
  const side = (x: number, from: number, to: number) => {
    // Through the point that lies on the ball's own curve halfway.
    const control = 2 * Number(across(x, middle)) - (Number(across(x, from)) + Number(across(x, to))) / 2;
    return `Q${control.toFixed(2)} ${middle} ${across(x, to)} ${to}`;
  };
  return `M${across(left, top)} ${top}L${across(right, top)} ${top}${side(right, top, bottom)}L${across(left, bottom)} ${bottom}${side(left, bottom, top)}Z`;
}

const PLACE = { pivot: [MIDDLE, MIDDLE], at: [16, 16] } as const;

const standing = (frames: readonly number[]): Motion => ({
  pivot: PLACE.pivot,
  at: unmoved(frames, PLACE.at),
  turn: unmoved(frames, 0),
  scale: unmoved(frames, 100),
  opacity: unmoved(frames, 100),
});

/** Its facets are open, so that the lights beneath it show. */
function ball(): LayerDraft {
  const frames = STOPS.flat();
  const facets = [0, 1, 2, 3].flatMap((row) => [1, 2, 3, 4].map((column) => facet(row, column)));
  return shapes(1, [filled([circle(MIDDLE, MIDDLE, MIDDLE), ...facets].join(''))], {
    color: '#201E33',
    motion: standing(frames),
  });
}

/** Steps from facet to facet, and from the last one, dark, back to the first. */
function light(ind: number, row: number, first: number, fadedAt: number): LayerDraft {
  const steps = STOPS.flatMap(([start, end], index) => {
    const column = first + index;
    if (column === 5) return [{ frame: fadedAt, column: 4, opacity: 0 }];
    const step = { column: column > 5 ? column - 5 : column, opacity: 100 };
    return [
      { frame: start, ...step },
      { frame: end, ...step },
    ];
  });
  const frames = steps.map(({ frame }) => frame);
  const yellow: Color = '#FFE552';
  return shapes(
    ind,
    [
      filled(steady(...steps.map(({ frame, column }) => [frame, facet(row, column)] as const)), {
        color: unmoved(frames, yellow),
        opacity: unmoved(frames, 100),
        hole: 'reversed',
      }),
    ],
    {
      motion: {
        ...standing(frames),
        opacity: steady(...steps.map(({ frame, opacity }) => [frame, opacity] as const)),
      },
    },
  );
}

const disco = (nm: string, lights: readonly LayerDraft[]) =>
  composition({ nm, width: 32, rate: 30, frames: 38, until: 38, notes: { meta: { g: 'Drawn in code' } } }, [
    ball(),
    ...lights,
  ]);

export const MUSIC_SYNC_DISCO_ACTIVE = disco('discoflow_active', [
  light(2, 0, 1, 30.33),
  light(3, 3, 3, 16.67),
  light(4, 2, 2, 23.5),
  light(5, 1, 4, 9.83),
]);
export const MUSIC_SYNC_DISCO_INACTIVE = disco('discoflow_inactive', []);

import { circle } from '#/icons/drawing/paths';
import { composition } from './lottie/animation';
import { type LayerDraft, shapes } from './lottie/layers';
import { type Color, filled } from './lottie/shapes';
import { constantTrack, linear, type Motion } from './lottie/tracks';

/** Pairs of frames between which the lights stand still. */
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
/** The edges of the four rows of facets, from top to bottom. The columns have the same edges, from left to right. */
const EDGES = [1.3, 7, 13, 19, 24.7];

/** Returns the outline of a facet. Facets get narrower towards the top and the bottom of the ball. */
function facet(row: number, column: number): string {
  const [top, bottom] = [EDGES[row]! + RIB, EDGES[row + 1]! - RIB];
  const [left, right] = [EDGES[column - 1]! + RIB, EDGES[column]! - RIB];
  const across = (x: number, y: number) => {
    const width = Math.sqrt(1 - ((y - MIDDLE) / MIDDLE) ** 2);
    return (MIDDLE + (x - MIDDLE) * width).toFixed(2);
  };
  const middle = (top + bottom) / 2;
  const side = (x: number, from: number, to: number) => {
    // The middle of this curve has to lie on the surface of the ball, like its ends.
    const control = 2 * Number(across(x, middle)) - (Number(across(x, from)) + Number(across(x, to))) / 2;
    return `Q${control.toFixed(2)} ${middle} ${across(x, to)} ${to}`;
  };
  return `M${across(left, top)} ${top}L${across(right, top)} ${top}${side(right, top, bottom)}L${across(left, bottom)} ${bottom}${side(left, bottom, top)}Z`;
}

const PLACE = { pivot: [MIDDLE, MIDDLE], at: [16, 16] } as const;

const staticMotion = (frames: readonly number[]): Motion => ({
  pivot: PLACE.pivot,
  at: constantTrack(frames, PLACE.at),
  rotation: constantTrack(frames, 0),
  scale: constantTrack(frames, 100),
  opacity: constantTrack(frames, 100),
});

/** The ball. Its facets are holes, through which the lights below it are visible. */
function ball(): LayerDraft {
  const frames = STOPS.flat();
  const facets = [0, 1, 2, 3].flatMap((row) => [1, 2, 3, 4].map((column) => facet(row, column)));
  return shapes(1, [filled([circle(MIDDLE, MIDDLE, MIDDLE), ...facets].join(''))], {
    color: '#201E33',
    motion: staticMotion(frames),
  });
}

/** A light that moves from facet to facet. It fades out on the last one and starts again on the first. */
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
      filled(linear(...steps.map(({ frame, column }) => [frame, facet(row, column)] as const)), {
        color: constantTrack(frames, yellow),
        opacity: constantTrack(frames, 100),
        fillRule: 'nonzero',
      }),
    ],
    {
      motion: {
        ...staticMotion(frames),
        opacity: linear(...steps.map(({ frame, opacity }) => [frame, opacity] as const)),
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

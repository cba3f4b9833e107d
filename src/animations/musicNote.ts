/*
 * Builds one composition in which two notes and three sparkles are separate pieces of a single
 * group. Each piece carries its own motion, so they move and flash independently, although one
 * layer gives them their colour. The tracks run to frame 160, the length of the composition, and
 * both hops end at the offset where they began.
 */
import { MUSIC_NOTE } from '#/icons/drawing/musicNote';
import { composition } from './lottie/animation';
import { shapes } from './lottie/layers';
import { type Color, filled, group } from './lottie/shapes';
import { type Curve, LINEAR_CURVE, type Motion, type Point, track } from './lottie/tracks';

const INK: Color = '#201E33';
/**
 * A pivot without an offset moves nothing, because `transform` then puts the position at the pivot
 * itself.
 */
const CANVAS: Motion = { pivot: [13.31, 13.5] };

/**
 * Used on the keys at rest, since an easing applies from its own key to the next.
 */
const RISE: Curve = [
  [0.4, 0],
  [0.8, 1],
];
/**
 * Used on the keys at the top of a hop: it starts at once and slows into the landing.
 */
const FALL: Curve = [
  [0, 0],
  [0.58, 1],
];

/** Hops twice in a loop, first to one side and then to the other. */
const hop = (first: Point, second: Point, top: number) =>
  track<Point>([0, [0, 0], RISE], [40, first, FALL], [80, [0, 0], RISE], [top, second, FALL], [160, [0, 0]]);

const drawn = (d: string, motion: Motion) => filled(d, { fillRule: 'nonzero', motion });

/** Two notes hop to the beat while sparkles flash around them. `MusicNote` paints them in the colour of the music. */
export const MUSIC_SYNC_NOTE = composition(
  { nm: 'Comp 1', width: 27, frames: 160, notes: { metadata: {} } },
  [
    shapes(
      1,
      [
        group(
          [
            drawn(MUSIC_NOTE.pair, { offset: hop([-1, -2], [1, -2], 119) }),
            drawn(MUSIC_NOTE.single, { offset: hop([0, -3], [-1, -3], 120) }),
            drawn(MUSIC_NOTE.sparkleRight, {
              pivot: [23, 5],
              scale: track([99, 99.992, LINEAR_CURVE], [119, 100]),
              opacity: track(
                [0, 100, LINEAR_CURVE],
                [1, 0, 'hold'],
                [20, 100, LINEAR_CURVE],
                [80, 0, 'hold'],
                [99, 100, LINEAR_CURVE],
                [160, 0],
              ),
            }),
            drawn(MUSIC_NOTE.sparkleBelow, {
              opacity: track([0, 100, LINEAR_CURVE], [1, 0, 'hold'], [80, 100, LINEAR_CURVE], [99, 0]),
            }),
            drawn(MUSIC_NOTE.sparkleLeft, {
              opacity: track([0, 100, LINEAR_CURVE], [20, 0, 'hold'], [80, 100, LINEAR_CURVE], [99, 0]),
            }),
          ],
          CANVAS,
        ),
      ],
      { nm: 'Property 1=Music Sync', color: INK, motion: CANVAS },
    ),
  ],
);

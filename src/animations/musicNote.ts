import { composition } from './lottie/animation';
import { shapes } from './lottie/layers';
import { type Color, filled, together } from './lottie/shapes';
import { type Curve, EVEN, type Motion, type Point, track } from './lottie/tracks';

const INK: Color = '#201E33';
const CANVAS: Motion = { pivot: [13.31, 13.5] };

const PAIR =
  'M7.3 8.05L18.2 5.45V17.6L13.6 19.4V17.7L16.6 16.5V7.55L8.9 9.4V20.05L3.45 22.07V20.35L7.3 18.95Z';
const SINGLE = 'M22.9 11.97L26.62 13.95V15.65L24.4 14.5V22.4L20.38 24.03V22.35L22.9 21.35Z';

const RISE: Curve = [
  [0.4, 0],
  [0.8, 1],
];
const FALL: Curve = [
  [0, 0],
  [0.58, 1],
];

/** Twice in a loop, to one side and then to the other. */
const hop = (first: Point, second: Point, top: number) =>
  track<Point>([0, [0, 0], RISE], [40, first, FALL], [80, [0, 0], RISE], [top, second, FALL], [160, [0, 0]]);

/** Four points, joined by sides that curve inwards. */
const sparkle = (x: number, y: number, r: number) =>
  `M${x} ${y - r}Q${x} ${y} ${x + r} ${y}Q${x} ${y} ${x} ${y + r}Q${x} ${y} ${x - r} ${y}Q${x} ${y} ${x} ${y - r}Z`;

const drawn = (d: string, motion: Motion) => filled(d, { hole: 'reversed', motion });

/** Two notes hop to the beat while sparkles flash around them. The header paints it in the music's colour. */
export const MUSIC_SYNC_NOTE = composition(
  { nm: 'Comp 1', width: 27, frames: 160, notes: { metadata: {} } },
  [
    shapes(
      1,
      [
        together(
          [
            drawn(PAIR, { offset: hop([-1, -2], [1, -2], 119) }),
            drawn(SINGLE, { offset: hop([0, -3], [-1, -3], 120) }),
            drawn(sparkle(23, 5, 3), {
              pivot: [23, 5],
              scale: track([99, 99.992, EVEN], [119, 100]),
              opacity: track(
                [0, 100, EVEN],
                [1, 0, 'jump'],
                [20, 100, EVEN],
                [80, 0, 'jump'],
                [99, 100, EVEN],
                [160, 0],
              ),
            }),
            drawn(sparkle(13, 24, 3), {
              opacity: track([0, 100, EVEN], [1, 0, 'jump'], [80, 100, EVEN], [99, 0]),
            }),
            drawn(sparkle(4, 4, 4), {
              opacity: track([0, 100, EVEN], [20, 0, 'jump'], [80, 100, EVEN], [99, 0]),
            }),
          ],
          CANVAS,
        ),
      ],
      { nm: 'Property 1=Music Sync', color: INK, motion: CANVAS },
    ),
  ],
);

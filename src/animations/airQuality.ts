import { rect } from '#/icons/drawing/paths';
import { composition } from './lottie/animation';
import { dropShadow, nullLayer, scene, shapes } from './lottie/layers';
import { box, type Color, disc, filled, gradient, type Piece } from './lottie/shapes';
import { type Curve, LINEAR_CURVE, type Point, track } from './lottie/tracks';

const DUST: Color = '#A6A5AD';
const CENTER: Point = [120, 120];
const FRAMES = 240;

/** An invisible shape that covers a whole scene. It has no effect on the picture. */
const bounds = (middle: Point, size: Point) => filled(box(middle, size), { color: '#000000', opacity: 0 });

const speck = (size: number, ...way: (readonly [frame: number, at: Point, opacity: number])[]): Piece =>
  filled(disc([0, 0], size), {
    color: DUST,
    fillRule: 'nonzero',
    motion: {
      at: track(...way.map(([frame, at]) => [frame, at, LINEAR_CURVE] as const)),
      opacity: track(...way.map(([frame, , opacity]) => [frame, opacity, LINEAR_CURVE] as const)),
    },
  });

/** A speck that drifts in from the edge and reaches the middle before the loop ends. */
function speckWithinLoop(from: Point, start: number, frames: number, size = 4, to: Point = CENTER): Piece[] {
  const faded = start + Math.round(frames / 3);
  const share = (faded - start) / frames;
  const between: Point = [from[0] + (to[0] - from[0]) * share, from[1] + (to[1] - from[1]) * share];
  return [speck(size, [start, from, 0], [faded, between, 100], [start + frames, to, 100])];
}

/** A speck that is still moving when the loop ends. In the next loop, a second speck continues from that point. */
function speckAcrossLoop(from: Point, meeting: Point, start: number, arrival: number, size = 4): Piece[] {
  return [
    speck(size, [start, from, 0], [FRAMES, meeting, 100]),
    speck(size, [0, meeting, 100], [arrival, CENTER, 100]),
  ];
}

/** The specks of dust that each level adds to those of the previous levels. */
const DUST_OF_LEVELS: readonly Piece[][] = [
  [
    ...speckWithinLoop([96, -4], 30, 140),
    ...speckWithinLoop([-5, 138], 62, 130),
    ...speckWithinLoop([150, 0], 95, 125),
    ...speckWithinLoop([108, 245], 122, 112, 4, [120, 122]),
    ...speckAcrossLoop([246, 20], [190.5, 64], 165, 118),
    ...speckAcrossLoop([150, 248], [141, 209.6], 198, 98),
  ],
  [
    ...speckWithinLoop([-3, 60], 44, 135),
    ...speckWithinLoop([243, 150], 110, 120),
    ...speckWithinLoop([214, -5], 78, 146, 8),
    ...speckAcrossLoop([-8, 100], [30.1, 106], 196, 104, 8),
  ],
  [
    ...speckWithinLoop([60, 244], 36, 132),
    ...speckWithinLoop([244, 88], 70, 138),
    ...speckWithinLoop([30, -4], 104, 128),
    ...speckWithinLoop([-5, 196], 90, 144, 8),
    ...speckAcrossLoop([200, 246], [171.3, 194], 176, 112, 8),
  ],
  [
    ...speckWithinLoop([182, 245], 52, 126),
    ...speckWithinLoop([245, 204], 84, 134),
    ...speckWithinLoop([-4, 24], 116, 120),
    ...speckWithinLoop([128, -5], 56, 140, 8),
    ...speckWithinLoop([244, 118], 112, 124, 8),
    ...speckAcrossLoop([46, -8], [76.5, 41], 172, 110),
  ],
];

/**
 * The radius of each glow, as a share of the wheel's radius, and the opacity in its middle, in percent. The first glow
 * is on top.
 */
const GLOWS = [
  [0.8, 33],
  [0.9, 33],
  [1, 66],
] as const;
const SIDE = 339.41;

const WHEEL_COLORS: readonly Color[] = ['#0FEC45', '#FFE255', '#FF9C27', '#F04141'];

/** A glow in the colour of the air quality, with drifting dust. Screens show the measured value in its middle. */
function airQualityWheel(level: number) {
  const size: Point = [242, 242];
  return composition(
    {
      nm: 'Comp 1',
      width: 240,
      frames: FRAMES,
      notes: { metadata: {} },
      scenes: {
        0: [
          ...GLOWS.map(([end, opacity], index) =>
            shapes(
              index + 1,
              [
                gradient(rect(-SIDE / 2, -SIDE / 2, SIDE, SIDE), {
                  type: 'radial',
                  from: [0, 0],
                  to: [120, 0],
                  stops: [
                    [0, 1],
                    [end, 0],
                  ],
                  opacity,
                }),
              ],
              { color: WHEEL_COLORS[level], motion: { at: [121, 121] } },
            ),
          ),
          shapes(4, [bounds([120, 120], size)], { motion: { at: [1, 1] } }),
        ],
        1: [
          shapes(5, [filled(box([121, 121], [240, 240], 311))], { matte: 'source' }),
          scene(6, '0', size, { matte: 'shown', motion: { pivot: CENTER } }),
        ],
      },
    },
    [
      nullLayer(7, { motion: { pivot: CENTER } }),
      shapes(8, DUST_OF_LEVELS.slice(0, level + 1).flat(), { parent: 7, motion: { opacity: 33 } }),
      nullLayer(9, { parent: 7, motion: { pivot: CENTER } }),
      scene(6, '1', size, { parent: 9, motion: { at: [-1, -1] } }),
    ],
  );
}

export const AIR_QUALITY_ANIMATION_EXCELLENT = airQualityWheel(0);
export const AIR_QUALITY_ANIMATION_GOOD = airQualityWheel(1);
export const AIR_QUALITY_ANIMATION_BAD = airQualityWheel(2);
export const AIR_QUALITY_ANIMATION_VERY_BAD = airQualityWheel(3);

const SWEEP: Curve = [
  [0.5, 0],
  [0.5, 1],
];

/** The soft light behind the overview of purifiers. It moves back and forth, and is played at a tenth of its speed. */
function overview(color: Color) {
  const size: Point = [438, 150];
  const band = gradient(rect(-360, -36, 720, 72), {
    type: 'linear',
    from: [-360, 1.1005439758300781],
    to: [360, 0],
    stops: [
      [0, 0],
      [0.5178555575284091, 1],
      [1, 0],
    ],
  });
  return composition(
    {
      nm: 'Comp 1',
      width: 360,
      height: 72,
      frames: 400,
      notes: { metadata: {} },
      scenes: {
        0: [
          shapes(1, [band], {
            color,
            motion: { at: track<Point>([0, [39, 75], SWEEP], [200, [399, 75], SWEEP], [400, [39, 75]]) },
          }),
          shapes(2, [bounds([219, 75], size)]),
        ],
      },
    },
    [
      scene(1, '0', size, {
        motion: { at: [-39, -39] },
        effects: [dropShadow({ opacity: 127.5, direction: 180, distance: 15, softness: 35 })],
      }),
    ],
  );
}

export const AQI_OVERVIEW_EXCELLENT = overview('#02FF47');
export const AQI_OVERVIEW_GOOD = overview('#FFE255');
export const AQI_OVERVIEW_BAD = overview('#FF9C27');
export const AQI_OVERVIEW_VERY_BAD = overview('#F04141');

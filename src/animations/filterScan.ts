import svgpath from 'svgpath';
import { rect } from '#/icons/drawing/paths';
import { airFilter } from './airFilter';
import { composition } from './lottie/animation';
import { type LayerDraft, nullLayer, scene, shapes } from './lottie/layers';
import { type Color, disc, filled, group, paths, stroked } from './lottie/shapes';
import { type Curve, LINEAR_CURVE, type Motion, type Point, track } from './lottie/tracks';

const WHITE: Color = '#FFFFFF';
const OUTLINE: Color = '#201F33';
const INK: Color = '#1A1C24';

/** Grows beyond the final size, then settles. */
const POP: Curve = [
  [0.8, 0],
  [0.5, 1.5],
];
const VANISH: Curve = [
  [0.5, -0.5],
  [0.2, 1],
];
const LIFT: Curve = [
  [0.4, 0],
  [0.48, 1],
];
const RETURN: Curve = [
  [0.37, 0],
  [0.36, 1],
];
const WRITE: Curve = [
  [0.46, 0],
  [0, 0.97],
];

/** The point around which the phone and the hand turn. */
const GRIP: Point = [132.43, 110.8];
/** The position of `GRIP` while the phone scans. */
const SCANNING: Point = [94, 85.05];
const LEAN = 12.17;

/**
 * Cancels the parent layer's position and rotation during the scan. The phone and the hand can then be drawn as they
 * appear during the scan: upright and over the label.
 */
const UPRIGHT: Motion = { pivot: SCANNING, at: GRIP, rotation: -LEAN };
const held = { parent: 1, motion: UPRIGHT };

const PHONE = rect(53, 28, 53, 96, 9);
const VIEWFINDER: Point = [79, 73];
/** Drawn in the opposite direction to the phone, which makes it a hole in the phone. */
const WINDOW = 'M67.3 57.3a4 4 0 0 0-4 4v23.4a4 4 0 0 0 4 4h23.4a4 4 0 0 0 4-4v-23.4a4 4 0 0 0-4-4Z';

/** The hand doesn't cover the viewfinder, through which the label is visible. */
const HAND = 'M99 62C110 50 124 58 126 74L129 104C131 122 128 134 121 142L86 134C74 129 62 124 58 112V98H99Z';
/** Without this cuff, the arm would be cut off at the edge of the picture. */
const CUFF = svgpath(rect(84, 136, 38, 15, 5))
  .rotate(LEAN, 103, 143.5)
  .round(2)
  .toString();
const SEAM = svgpath('M90 146H116').rotate(LEAN, 103, 143.5).round(2).toString();

/** The fingertips, which reach around the phone from behind and cover its left edge. */
const FINGERS = [
  { at: [46, 66], size: [19, 17] },
  { at: [45, 83], size: [19, 16] },
  { at: [46, 99], size: [19, 13] },
] as const;
const fingertip = (height: number) => rect(1, 1, 17, height - 2, (height - 2) / 2);
const fingerScene = (index: number) => {
  const { size } = FINGERS[index]!;
  return [shapes(1, [stroked(fingertip(size[1]), { width: 2, color: OUTLINE })])];
};

/** Returns the two layers of a fingertip: the outline, which `fingerScene` draws, and the skin below it. */
function finger(index: number, ind: number, parent: number): LayerDraft[] {
  const { at, size } = FINGERS[index]!;
  const turn = (-LEAN * Math.PI) / 180;
  const [x, y] = [at[0] - SCANNING[0], at[1] - SCANNING[1]];
  const motion: Motion = {
    at: [
      GRIP[0] + x * Math.cos(turn) - y * Math.sin(turn),
      GRIP[1] + x * Math.sin(turn) + y * Math.cos(turn),
    ],
    rotation: -LEAN,
  };
  return [
    scene(ind, String(index + 1), size, { parent, motion }),
    shapes(ind + 1, [filled(fingertip(size[1]), { color: WHITE, fillRule: 'nonzero' })], {
      parent: 1,
      motion,
    }),
  ];
}

const filter = airFilter(INK, 0.88, [-4.86, -4.79]);

const scanning: LayerDraft[] = [
  nullLayer(1, {
    motion: {
      pivot: GRIP,
      at: track<Point>(
        [60, [133.43, 111.8], LIFT],
        [160, SCANNING, LINEAR_CURVE],
        [330, SCANNING, RETURN],
        [400, [133.43, 111.8]],
      ),
      rotation: track([60, 0, LIFT], [160, LEAN, LINEAR_CURVE], [330, LEAN, RETURN], [400, 0]),
    },
  }),
  nullLayer(2, { parent: 1 }),
  ...finger(0, 3, 2),
  nullLayer(5, { parent: 1 }),
  ...finger(1, 6, 5),
  nullLayer(8, { parent: 1 }),
  nullLayer(9, { parent: 8 }),
  nullLayer(10, { parent: 9 }),
  nullLayer(11, { parent: 10 }),
  ...finger(2, 12, 11),
  shapes(14, [filled(rect(72.5, 31, 13.9, 2.8, 1.4), { color: INK, fillRule: 'nonzero' })], held),
  nullLayer(15, { parent: 1 }),
  scene(16, '4', [88, 122], {
    parent: 15,
    motion: { pivot: [44 + SCANNING[0] - 79.5, 61 + SCANNING[1] - 76], at: GRIP, rotation: -LEAN },
  }),
  shapes(
    17,
    [
      stroked('M71.5 73.5l5.2 5L86.5 68.5', {
        width: 2,
        color: '#000000',
        drawn: track([240, 0, WRITE], [290, 100]),
      }),
    ],
    { parent: 1, motion: { ...UPRIGHT, opacity: track([308, 100, LINEAR_CURVE], [358, 0]) } },
  ),
  shapes(
    18,
    [
      filled(
        [
          group(paths(PHONE)),
          group(paths(WINDOW), {
            pivot: VIEWFINDER,
            scale: track([0, 0, POP], [40, 100, 'hold'], [200, 100, VANISH], [240, 0]),
          }),
        ],
        { color: '#FFE355', fillRule: 'nonzero' },
      ),
    ],
    held,
  ),
  shapes(
    19,
    [
      stroked(HAND, { width: 2, ends: 'plain', color: OUTLINE }),
      filled(HAND, { color: WHITE, fillRule: 'nonzero' }),
    ],
    held,
  ),
  shapes(20, [stroked(SEAM, { width: 2, color: OUTLINE })], held),
  shapes(
    21,
    [
      stroked(CUFF, { width: 2, ends: 'plain', color: OUTLINE }),
      filled(CUFF, { color: WHITE, fillRule: 'nonzero' }),
    ],
    held,
  ),
  shapes(22, [filter.code]),
  shapes(23, [filter.ring]),
  shapes(24, [filter.label]),
  shapes(25, filter.pleats.slice(0, 1)),
  shapes(26, filter.pleats.slice(1, 2)),
  shapes(27, [...filter.pleats.slice(2), ...filter.body]),
];

/** A hand lifts a phone over the QR code of an air filter. A tick shows that the code was read. */
export const AIR_PUVRA_SCAN_QR_CODE = composition(
  {
    nm: 'Comp 1',
    width: 176,
    frames: 420,
    notes: { metadata: {} },
    scenes: {
      0: scanning,
      1: fingerScene(0),
      2: fingerScene(1),
      3: fingerScene(2),
      4: [shapes(1, [stroked(rect(17.5, 13, 53, 96, 9), { width: 2, color: OUTLINE })])],
    },
  },
  [scene(1, '0', [176, 176])],
);

const BADGE: Point = [155.55, 154.41];
const failed = airFilter('#1A1C23', 1, [-24.87, -23.73]);

/** An air filter with a red badge that pops up over its corner. */
export const AIR_PUVRA_SCAN_QR_CODE_ERROR = composition(
  {
    nm: 'Comp1',
    width: 200,
    frames: 100,
    notes: { metadata: {} },
    scenes: {
      0: [
        nullLayer(1, { nm: '', motion: { pivot: [154.55, 153.41], at: BADGE } }),
        scene(2, '1', [37, 37], { nm: 'Action-Icons', parent: 1, motion: { at: [136, 135] } }),
        shapes(
          3,
          [filled(disc([0, 0], track([0, 0, POP], [30, 45.45])), { color: '#F04141', fillRule: 'nonzero' })],
          {
            nm: 'Ellipse445',
            motion: { at: BADGE },
          },
        ),
        shapes(4, []),
        shapes(5, [failed.code, failed.ring, failed.label, ...failed.pleats, ...failed.body], {
          nm: 'Vector',
          motion: { pivot: [70.45, 75.57], at: [95.32, 99.3] },
        }),
      ],
      1: [
        shapes(1, [stroked('M12 12L25 25M25 12L12 25', { width: 4, color: WHITE })], {
          // The cross grows with the badge. At full size, it would stick out of the badge at first.
          motion: { pivot: [18.5, 18.5], scale: track([0, 0, POP], [30, 100]) },
        }),
      ],
    },
  },
  [scene(1, '0', [200, 200])],
);

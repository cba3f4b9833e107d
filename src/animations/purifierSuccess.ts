/*
 * Puts together one composition from numbered layers, where `parent` refers to the number of
 * another layer. The phone's parts hang on null layer 7, and the Wi-Fi scene hangs on 8, which
 * itself hangs on 7, so moving layer 7 moves them all. The thumbs come before the phone and the
 * palms after it, which makes the hands close around it. The arcs appear from the smallest to the
 * largest by frame 120, the rays come and go between 130 and 190, and the symbol fades out from
 * 180 to 220.
 */
import svgpath from 'svgpath';
import { ellipse, rect } from '#/icons/drawing/paths';
import { composition } from './lottie/animation';
import { type LayerDraft, nullLayer, scene, shapes } from './lottie/layers';
import { type Color, filled, stroked } from './lottie/shapes';
import { type Curve, LINEAR_CURVE, track } from './lottie/tracks';

const YELLOW: Color = '#FFE255';
const WHITE: Color = '#FFFFFF';
const DARK: Color = '#1A1C23';
const BLACK: Color = '#000000';

/** Mirrors a path of the left hand, to draw the right one. The phone is in the middle between them. */
const mirrored = (d: string) => svgpath(d).scale(-1, 1).translate(199, 0).round(2).toString();

const PALM = 'M44 191.5C36 178 29 165 30.5 150C32 136 42 125 54 119.5C62 116 71 120 72 129V191.5Z';
const SLEEVE = 'M14 201C18 189 30 181 44 178L76 172C81 180 85 190 87 201Z';
/**
 * Left open, unlike the palm, so that no line is drawn across its base where it meets the hand.
 */
const THUMB = 'M52 175C52 160 56 146 64 136L73 127C80 120 90 127 85.5 135L75 152C71 159 69 167 68 175';

/**
 * The outline comes first because earlier pieces lie on top; otherwise the fill would cover the
 * inner half of the line.
 */
const skin = (d: string) => [stroked(d, { width: 2, color: DARK }), filled(d, { color: WHITE })];

/**
 * Each ray is written from its inner end to its outer end, which is the direction in which it gets
 * drawn.
 */
const RAYS = [
  'M53 67L36 46',
  'M49 80.5L29 79.5',
  'M53 102L32 113',
  'M144 79L164 38',
  'M149 97L182 87',
  'M147 115L177 121',
];

const LEAP: Curve = [
  [0, 0],
  [0.4, 1],
];
const LEAVE: Curve = [
  [0, 0],
  [0.34, 1],
];

/** An arc of the Wi-Fi symbol, from 45 degrees left of the top to 45 degrees right of it. */
function arc(ind: number, nm: string, radius: number, start: number): LayerDraft {
  // At 45 degrees the sine and the cosine are equal, so one length serves for both the way across
  // and the way up. Radius 22 gives about 15.56, and an arc from 84.04, 100.64 to 115.16, 100.64.
  const reach = radius * Math.SQRT1_2;
  // The middle of the line between the arc's ends. The circle's own centre is 99.6, 116.2 for
  // every radius, which keeps the arcs concentric.
  const [x, y] = [99.6, 116.2 - reach];
  const from = `${(x - reach).toFixed(2)} ${y.toFixed(2)}`;
  const to = `${(x + reach).toFixed(2)} ${y.toFixed(2)}`;
  // The points use the coordinates of the whole picture. The layer's `at` shifts them by -75, -76
  // into the 49 by 49 scene, where the largest arc lies between about 9 and 40 across. Layer 9
  // shifts the scene back by 75, 76, so the two shifts must stay opposite.
  const motion = { pivot: [x, y] as const, opacity: track([start, 0, LINEAR_CURVE], [start + 40, 100]) };
  return shapes(
    ind,
    [stroked(`M${from}A${radius} ${radius} 0 0 1 ${to}`, { width: 3, ends: 'plain', color: YELLOW, motion })],
    { nm, motion: { at: [-75, -76] } },
  );
}

const BODY = 'M79 9.8H121V59.5C121 63.3 111.6 66 100 66S79 63.3 79 59.5Z';
/**
 * One unit inside `BODY` on the left and right, so that the outer edge of the line, which is 2
 * wide, ends at the edge of the fill.
 */
const BODY_LINE = 'M80 9.8H120V59.5C120 62.6 111 65 100 65S80 62.6 80 59.5Z';

/** Two hands hold a phone below the air purifier. A Wi-Fi symbol builds up on the phone, then rays flash. */
export const AIR_PUVRA_SUCCESS = composition(
  {
    nm: 'Comp 1',
    width: 200,
    frames: 240,
    notes: { metadata: {} },
    scenes: { 0: [arc(1, '3', 22, 80), arc(2, '2', 14, 40), arc(3, '1', 7, 0)] },
  },
  [
    shapes(
      4,
      RAYS.map((ray) =>
        stroked(ray, {
          width: 4,
          ends: 'plain',
          color: YELLOW,
          drawn: track([130, 0, LEAP], [160, 100]),
          undrawn: track([160, 0, LEAVE], [190, 100]),
        }),
      ),
      { nm: 'happylines' },
    ),
    shapes(5, skin(mirrored(THUMB)), { nm: 'thumb-r' }),
    shapes(6, skin(THUMB), { nm: 'thumb-l' }),
    nullLayer(7, { nm: 'phone', motion: { pivot: [99.5, 128.62] } }),
    nullLayer(8, { nm: '', parent: 7, motion: { pivot: [99.59, 100.68] } }),
    scene(9, '0', [49, 49], {
      nm: 'wifi',
      parent: 8,
      motion: { at: [75, 76], opacity: track([180, 100, LINEAR_CURVE], [220, 0]) },
    }),
    shapes(10, [stroked('M79 131h14M79 139.6h24M79 148.2h18M79 156.8h26', { width: 2, color: DARK })], {
      nm: 'text',
      parent: 7,
    }),
    shapes(11, [filled('M91.9 76.6h15.8l-2.4 3.2h-11Z', { color: DARK })], { nm: 'notch', parent: 7 }),
    shapes(12, [stroked(rect(72, 75, 55, 107.24, 10), { width: 4, color: BLACK })], {
      nm: 'stroke',
      parent: 7,
    }),
    shapes(13, [filled(rect(70, 73, 59, 111.24, 12), { color: WHITE })], { nm: 'bg', parent: 7 }),
    shapes(14, [...skin(mirrored(SLEEVE)), ...skin(mirrored(PALM))], { nm: 'hand-r' }),
    shapes(15, [...skin(SLEEVE), ...skin(PALM)], { nm: 'hand-l' }),
    shapes(
      16,
      [
        filled(ellipse(100.38, 8.82, 8.625, 2.18), { color: YELLOW }),
        filled(ellipse(100, 8.82, 21, 5.82), { color: BLACK }),
        stroked('M86.75 41.5v17.45M113 41.5v17.45M100.25 45.2v17.45', {
          width: 2,
          ends: 'plain',
          color: BLACK,
        }),
        stroked(BODY_LINE, { width: 2, color: BLACK }),
        filled(BODY, { color: WHITE }),
      ],
      { nm: 'Air Puvra' },
    ),
  ],
);

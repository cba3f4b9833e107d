import svgpath from 'svgpath';
import { DEVICE_GRID } from '#/icons/drawing/deviceShapes';
import { FIXED_COLORS } from '#/icons/drawing/fixedColors';
import { rect } from '#/icons/drawing/paths';
import type { Shape } from '#/icons/drawing/shapes';
import type { Layer } from './lottie/animation';
import { filled, type Piece, stroked } from './lottie/shapes';
import type { Point } from './lottie/tracks';

/** Creates a layer whose colours don't depend on the theme: white shapes with a border, visible on every background. */
export const fixedColorLayer = (nm: string, pieces: readonly Piece[], motion?: Layer['motion']): Layer => ({
  nm,
  color: FIXED_COLORS.slate,
  pieces,
  motion,
});

/** Scales an outline from the grid of the device icons to `size`, and centres it on a point. */
export function onDevice(d: string, [x, y]: Point, size: number): string {
  const scale = size / DEVICE_GRID;
  return svgpath(d)
    .scale(scale)
    .translate(x - size / 2, y - size / 2)
    .round(2)
    .toString();
}

/** A product, drawn like its icon, but with its body filled in white. */
export const product = (shapes: readonly Shape[], body: string, middle: Point, size: number): Piece[] => [
  ...shapes.map(({ d }) => stroked(onDevice(d, middle, size), { width: 4 })),
  filled(onDevice(body, middle, size), { color: FIXED_COLORS.paper }),
];

/** A pointing hand with its fingertip at the given point. `lean` turns it, in degrees, if there is no room below. */
export function hand([x, y]: Point, lean = 0): Piece[] {
  const [palm, cuff] = [HAND, CUFF].map((d) =>
    svgpath(d).translate(-103, -78).scale(0.5).rotate(lean).translate(x, y).round(2).toString(),
  ) as [string, string];
  return [
    stroked(cuff, { width: 4 }),
    filled(cuff, { color: FIXED_COLORS.paper }),
    stroked(palm, { width: 4 }),
    filled(palm, { color: FIXED_COLORS.paper }),
  ];
}

const HAND =
  'M96 84C90 74 102 64 110 74L132 106L150 112C166 117 176 128 180 144L184 172H114L108 166C104 152 112 146 120 152L126 158Z';
/** Without this cuff, the arm would be cut off at the edge of the picture. */
const CUFF = rect(108, 172, 82, 22, 7);

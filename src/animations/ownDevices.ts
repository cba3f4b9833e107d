import svgpath from 'svgpath';
import { DEVICE_GRID } from '#/icons/drawing/deviceShapes';
import { OWN } from '#/icons/drawing/ownColors';
import { rect } from '#/icons/drawing/paths';
import type { Shape } from '#/icons/drawing/shapes';
import type { Layer } from './lottie/animation';
import { filled, type Piece, stroked } from './lottie/shapes';
import type { Point } from './lottie/tracks';

/** For documents that no screen paints: white things with a border, seen on every theme. */
export const thing = (nm: string, pieces: readonly Piece[], motion?: Layer['motion']): Layer => ({
  nm,
  color: OWN.slate,
  pieces,
  motion,
});

/** Lays an outline from the icons' device grid around a point, `size` wide. */
export function onDevice(d: string, [x, y]: Point, size: number): string {
  const scale = size / DEVICE_GRID;
  return svgpath(d)
    .scale(scale)
    .translate(x - size / 2, y - size / 2)
    .round(2)
    .toString();
}

/** A product as the icons draw it, on a white body. */
export const product = (shapes: readonly Shape[], body: string, middle: Point, size: number): Piece[] => [
  ...shapes.map(({ d }) => stroked(onDevice(d, middle, size), { width: 4 })),
  filled(onDevice(body, middle, size), { color: OWN.paper }),
];

/** A pointing hand whose fingertip lies at the given point. It leans by some degrees where it has no room below. */
export function hand([x, y]: Point, lean = 0): Piece[] {
  const [palm, cuff] = [HAND, CUFF].map((d) =>
    svgpath(d).translate(-103, -78).scale(0.5).rotate(lean).translate(x, y).round(2).toString(),
  ) as [string, string];
  return [
    stroked(cuff, { width: 4 }),
    filled(cuff, { color: OWN.paper }),
    stroked(palm, { width: 4 }),
    filled(palm, { color: OWN.paper }),
  ];
}

const HAND =
  'M96 84C90 74 102 64 110 74L132 106L150 112C166 117 176 128 180 144L184 172H114L108 166C104 152 112 146 120 152L126 158Z';
/** The arm ends in it: at the edge of the picture it would be cut off. */
const CUFF = rect(108, 172, 82, 22, 7);

import svgpath from 'svgpath';
import { rect } from '#/icons/drawing/paths';
import { type Color, filled, group, type Piece, paths, stroked } from './lottie/shapes';
import type { Point } from './lottie/tracks';

const WHITE: Color = '#FFFFFF';

const LABEL: Point = [95.3, 88.4];
const LABEL_SIZE = 22.83;
const RING_INSIDE = 19.03;
/** The side of the smallest square of the QR code. */
const MODULE = 1.48;

const square = ([x, y]: Point, side: number) => rect(x, y, side, side);
/** A square drawn in the opposite direction, which makes it a hole in the shape around it. */
const hole = ([x, y]: Point, side: number) => `M${x} ${y}v${side}h${side}v${-side}Z`;
const corner = (side: number): Point => [LABEL[0] - side / 2, LABEL[1] - side / 2];
const onCode = (column: number, row: number): Point => [LABEL[0] + column * MODULE, LABEL[1] + row * MODULE];

/** The column and row where each finder pattern of the QR code starts, counted from the middle of the label. */
const FINDERS = [
  [-5, -5],
  [1, -5],
  [-5, 1],
] as const;
const CHECKERS = [1, 2, 3, 4].flatMap((row) =>
  [1, 3].map((column) => [column + ((row + 1) % 2), row] as const),
);

const CODE = [
  ...FINDERS.map(([column, row]) => square(onCode(column, row), 4 * MODULE)),
  ...FINDERS.map(([column, row]) => hole(onCode(column + 1, row + 1), 2 * MODULE)),
  ...CHECKERS.map(([column, row]) => square(onCode(column, row), MODULE)),
];

/** The left edge, top and height of each pleat. */
const PLEATS = [
  [135.2, 74, 86.5],
  [82.2, 36, 20.9],
  [52.1, 74, 86.5],
  [62.1, 74, 86.5],
  [126.1, 74, 86.5],
  [72.1, 36, 20.9],
  [105.1, 36, 20.9],
  [115.1, 36, 20.9],
  [57.1, 41, 11.4],
  [130.6, 41, 11.4],
] as const;

const BODY = rect(26.4, 25.2, 137.8, 148.2, 12);

interface AirFilter {
  code: Piece;
  ring: Piece;
  label: Piece;
  pleats: Piece[];
  /** The border and background behind all other parts. */
  body: Piece[];
}

/** Returns the parts of an upright air filter with a QR code on its label. The first part is on top. */
export function airFilter(ink: Color, scale = 1, [right, down]: Point = [0, 0]): AirFilter {
  const place = (d: string) => svgpath(d).scale(scale).translate(right, down).round(2).toString();
  const inked = (d: string) => filled(place(d), { color: ink, fillRule: 'nonzero' });
  return {
    code: filled(
      CODE.map((part) => group(paths(place(part)))),
      { color: ink, fillRule: 'nonzero' },
    ),
    ring: inked(square(corner(LABEL_SIZE), LABEL_SIZE) + hole(corner(RING_INSIDE), RING_INSIDE)),
    label: filled(place(square(corner(LABEL_SIZE), LABEL_SIZE)), { color: WHITE, fillRule: 'nonzero' }),
    pleats: PLEATS.map(([x, y, height]) => inked(rect(x, y, 1.9, height))),
    body: [
      stroked(place(BODY), { color: ink, width: 3 * scale }),
      filled(place(BODY), { color: WHITE, fillRule: 'nonzero' }),
    ],
  };
}

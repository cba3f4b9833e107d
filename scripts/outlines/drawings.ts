/*
 * Holds the icon shapes as plain data: one table of named scenes and one of lamps, both made of
 * SVG path strings on the same grid. Small helpers build the shapes that recur, and they run once,
 * while the tables are being created. `outlineOf` takes one entry at a time, widens its lines and
 * symbol into areas, and merges them with the fills into a single silhouette. Order within an
 * entry therefore has no visible effect, and a fill placed inside another filled area would
 * vanish.
 */
import {
  BedDouble,
  CarFront,
  Cigarette,
  DoorOpen,
  Dumbbell,
  Fan,
  House,
  type IconNode,
  Moon,
  ShoppingCart,
  Star,
  UserRound,
  Wrench,
  Zap,
} from 'lucide';
import { circle, rect } from '../../src/icons/drawing/paths.ts';

/**
 * An icon on a grid of 32 by 32 units. It consists of lines that are 2 units thick, filled areas, and a symbol in the
 * middle, which has its own grid of 24 by 24 units.
 */
export interface LineDrawing {
  /**
   * Path data for centre lines. `outlineOf` strokes them with round caps and joins, so ink reaches
   * 1 unit beyond the coordinates, and a line that starts at y = 1 touches the edge of the grid.
   * Closing a path with Z only closes its outline; the inside stays empty.
   */
  lines?: string[];
  /**
   * Path data for areas that are used exactly as drawn, without a stroke. In `focus`, the ring of
   * radius 9 covers radii 8 to 10 and the filled disc ends at radius 4, which leaves a visible gap
   * of 4 units between them.
   */
  fills?: string[];
  /**
   * Lucide nodes, which are stroked like `lines`. `outlineOf` moves them by 4 units in both
   * directions, so the symbol's point 12,12 lands on 16,16. Lines and fills in the same entry
   * don't get this shift and need coordinates of the large grid.
   */
  symbol?: IconNode;
}

/**
 * Meant for `fills`: the default radius gives a dot 2.2 units wide, slightly wider than a line, so
 * it doesn't look thinner than the strokes beside it.
 */
const dot = (x: number, y: number, r = 1.1) => circle(x, y, r);
/**
 * Draws a vertical S-curve downwards from x, y, twice in a row. The line ends at the same x,
 * `length` units lower. `swing` is the offset of the control points and not the visible width: the
 * curve strays only about 0.29 times as far, so a swing of 5 moves it about 1.4 units to each
 * side.
 */
const wave = (x: number, y: number, length: number, swing: number) => {
  // `third` is a third of one half, which is why the length is divided by 6. A length of 8 gives
  // 1.33 and 4, so the control points sit 1.33 and 2.67 units down each half.
  const [third, half] = [length / 6, length / 2];
  // The `s` command mirrors the last control point of the first curve, so the second half starts
  // with the same bend to the left and the joint has no kink.
  return `M${x} ${y}c${-swing} ${third} ${swing} ${half - third} 0 ${half}s${swing} ${half - third} 0 ${half}`;
};

/**
 * Entries with only a `symbol` show a Lucide icon unchanged. Others combine it with own parts:
 * `fan` takes just the first node of its icon and draws its own centre, and `play` places its
 * cross and dots inside a stroked outline, where they stay visible because a stroke leaves the
 * inside empty.
 */
export const scenes: Record<string, LineDrawing> = {
  user: { symbol: UserRound },
  wakeup: {
    lines: ['M5 23h22', 'M9.5 23a6.5 6.5 0 0 1 13 0', 'M16 8v4', 'M6.5 12.5l2.4 2.4', 'M25.5 12.5l-2.4 2.4'],
  },
  cooking: {
    lines: [
      'M5 19h17l-1 4.4a2 2 0 0 1-2 1.6H8a2 2 0 0 1-2-1.6Z',
      'M22 19.5h8',
      wave(9, 7, 8, 2.4),
      wave(13.5, 7, 8, 2.4),
      wave(18, 7, 8, 2.4),
    ],
  },
  smoking: { symbol: Cigarette },
  focus: { lines: [circle(16, 16, 9)], fills: [circle(16, 16, 4)] },
  meeting: {
    lines: [
      circle(16, 11, 4),
      'M8.5 25a7.5 7.5 0 0 1 15 0',
      circle(6.5, 13.5, 2.5),
      'M3 22.5a4.5 4.5 0 0 1 3.8-3',
      circle(25.5, 13.5, 2.5),
      'M29 22.5a4.5 4.5 0 0 0-3.8-3',
    ],
  },
  gohome: { symbol: House },
  motherbaby: {
    lines: [
      circle(10, 7.5, 2.5),
      'M10 13.5v6.5l-2 6M10 20l2 6M10 14l5 3.5',
      'M16 21.5h10M24.5 21.5V26M17.5 21.5V26',
      'M18.5 18.2h2',
    ],
    fills: [circle(24, 17.4, 1.9)],
  },
  smell: { lines: [wave(10, 6, 20, 5), wave(16, 6, 20, 5), wave(22, 6, 20, 5)] },
  star: { symbol: Star },
  family: {
    lines: ['M7.7 19v6.4M10.3 19v6.4', 'M21.8 20v5.4M24.2 20v5.4', 'M15 23v2.4M17 23v2.4'],
    fills: [
      circle(9, 7.8, 2.5),
      rect(5.6, 11.6, 6.8, 8.6, 2.4),
      circle(23, 7.8, 2.5),
      'M22 11.6h2a1 1 0 0 1 .95.7l2 7a1 1 0 0 1-.95 1.2h-6a1 1 0 0 1-.95-1.2l2-7a1 1 0 0 1 .95-.7Z',
      circle(16, 15.4, 1.9),
      rect(13.8, 18.3, 4.4, 5.4, 1.6),
    ],
  },
  clean: {
    lines: [
      'M16 6v6',
      'M8.5 18v-2a4 4 0 0 1 4-4h7a4 4 0 0 1 4 4v2',
      'M6.5 26l1.6-8h15.8l1.6 8Z',
      'M13 22.5V26M19 22.5V26',
    ],
  },
  work: {
    lines: [
      rect(6, 11, 20, 14, 2),
      'M12 11V9a2 2 0 0 1 2-2h4a2 2 0 0 1 2 2v2',
      'M6 17h7.5M18.5 17H26',
      rect(13.8, 15.5, 4.4, 3.6, 0.6),
    ],
  },
  pc: { lines: ['M8 20V9.5A1.5 1.5 0 0 1 9.5 8h13A1.5 1.5 0 0 1 24 9.5V20', 'M7.5 20h17l2.5 4H5Z'] },
  bed: { symbol: BedDouble },
  fireplace: {
    lines: ['M8 26V9a2 2 0 0 1 2-2h12a2 2 0 0 1 2 2v17', 'M6 26h20'],
    fills: [
      'M16.3 11.5c.5 2.6 3.9 4 3.9 7.4a4.2 4.2 0 0 1-8.4 0c0-1.7.8-2.9 1.7-3.7.2 1 .7 1.6 1.3 1.8 0-2 .1-4 1.5-5.5Z',
    ],
  },
  wash: {
    lines: [rect(7, 6, 18, 20, 2), circle(16, 18, 4.5)],
    fills: [dot(11.2, 10, 1.2), dot(15, 10, 1.2)],
  },
  door: { symbol: DoorOpen },
  sink: {
    lines: [
      'M6 17h20v1.5a7.5 7.5 0 0 1-7.5 7.5h-5A7.5 7.5 0 0 1 6 18.5Z',
      'M13 17v-7.5a3.5 3.5 0 0 1 7 0V12',
    ],
  },
  laundry: {
    lines: [
      'M16 12v-1.6a2.2 2.2 0 1 0-2.2-2.2',
      'M16 12l-9.1 5.6a.9.9 0 0 0 .5 1.7h17.2a.9.9 0 0 0 .5-1.7Z',
      'M11 19.5V26h10v-6.5',
    ],
  },
  shower: {
    lines: [rect(6, 6, 20, 20, 2), 'M16 6v4', 'M11 14.5a5 4.5 0 0 1 10 0Z'],
    fills: [12, 16, 20].flatMap((x) => [dot(x, 18.6), dot(x, 22.2)]),
  },
  garden: {
    lines: [
      'M7.5 12.5c0-3.6 3.8-6.5 8.5-6.5s8.5 2.9 8.5 6.5Z',
      'M16 12.5V26M12 19h8',
      'M6 17v9M6 21.5h3.5V26',
      'M26 17v9M26 21.5h-3.5V26',
    ],
  },
  air: {
    lines: [
      rect(6, 7, 20, 8, 2),
      'M10 11h12',
      'M16 19v6',
      'M11 19c0 3.2-1.2 5-4 5.8',
      'M21 19c0 3.2 1.2 5 4 5.8',
    ],
  },
  clothing: {
    lines: [
      'M11 19.5V13l-2.2.8L7 9l5-3a4 4 0 0 0 8 0l5 3-1.8 4.8L21 13v6.5',
      'M6 24c1.7 0 1.7-1.6 3.3-1.6S11 24 12.7 24s1.6-1.6 3.3-1.6S17.7 24 19.3 24s1.7-1.6 3.4-1.6S24.3 24 26 24',
    ],
  },
  fire: {
    lines: [
      'M16.5 6c.6 5 7 6.5 7 12.5a7.5 7.5 0 0 1-15 0c0-2.9 1.3-5 2.8-6.5.3 1.7 1.1 2.8 2.2 3.2-.3-3.6.2-7 3-9.2Z',
    ],
    fills: ['M16 24.3a3 3 0 0 1-3-3c0-1.8 1.8-2.5 3-4.5 1.2 2 3 2.7 3 4.5a3 3 0 0 1-3 3Z'],
  },
  garage: { symbol: Wrench },
  play: {
    lines: ['M10 15h4M12 13v4'],
    fills: [dot(20.5, 12.7), dot(20.5, 17.3), dot(18.2, 15), dot(22.8, 15)],
    symbol: [
      [
        'path',
        {
          d: 'M17.32 5H6.68a4 4 0 0 0-3.978 3.59l-.017.152C2.604 9.416 2 14.456 2 16a3 3 0 0 0 3 3c1 0 1.5-.5 2-1l1.414-1.414A2 2 0 0 1 9.828 16h4.344a2 2 0 0 1 1.414.586L17 18c.5.5 1 1 2 1a3 3 0 0 0 3-3c0-1.545-.604-6.584-.685-7.258q-.01-.075-.017-.151A4 4 0 0 0 17.32 5',
        },
      ],
    ],
  },
  nature: {
    lines: ['M12.5 20.5C10.5 12.5 16 6 26 6c0 10-5.5 16.5-13.5 14.5Z', 'M9.5 23.5L19 13'],
    fills: [
      'M6 10c3.8-.5 6 1.6 5.5 5.8C7.6 16.3 5.6 14 6 10Z',
      'M15.5 25.5c.5-3.6 3.2-5.3 7-4.2-.5 3.7-3.2 5.3-7 4.2Z',
    ],
  },
  cold: {
    lines: [
      'M16 6v20M6 16h20M10 10l12 12M22 10L10 22',
      'M13.5 6.8L16 9.3l2.5-2.5M13.5 25.2l2.5-2.5 2.5 2.5M6.8 13.5L9.3 16l-2.5 2.5M25.2 13.5L22.7 16l2.5 2.5',
    ],
  },
  lamp: {
    lines: ['M9 13h4l2 6H7Z', 'M11 19v7M8 26h6', 'M21.5 6v5', 'M17 16a4.5 5 0 0 1 9 0Z'],
    fills: [dot(21.5, 19, 1.3)],
  },
  car: { symbol: CarFront },
  pet: {
    lines: [
      'M21.8 13.6c.8-.8 2 0 3 0a3 3 0 1 0 0-6 .6.6 0 0 1-.6-.6 3 3 0 1 0-6 0c0 1 .8 2.2 0 3l-8.4 8.4c-.8.8-2 0-3 0a3 3 0 0 0 0 6c.34 0 .6.26.6.6a3 3 0 1 0 6 0c0-1-.8-2.2 0-3Z',
    ],
  },
  shop: { symbol: ShoppingCart },
  sport: { symbol: Dumbbell },
  night: { symbol: Moon },
  fan: { lines: [circle(16, 16, 2)], symbol: [Fan[0]!] },
  med: {
    lines: [
      'M13 6h6a1 1 0 0 1 1 1v5h5a1 1 0 0 1 1 1v6a1 1 0 0 1-1 1h-5v5a1 1 0 0 1-1 1h-6a1 1 0 0 1-1-1v-5H7a1 1 0 0 1-1-1v-6a1 1 0 0 1 1-1h5V7a1 1 0 0 1 1-1Z',
      'M6 16h7l1.6-3.5 2.8 7L19 16h7',
    ],
  },
  outside: { lines: ['M6 25l6.5-9.5 3.6 4.7L20 13l6 12Z', circle(9.5, 9.5, 2)] },
  quick: { symbol: Zap },
};

/**
 * The rays that are the same for the bulbs: one on top and two diagonal ones, mirrored around x =
 * 16 (4.2 + 27.8 = 32). Each is about 3 units long.
 */
const RAYS = ['M16 1v3', 'M4.2 5.2l2.1 2.1', 'M27.8 5.2l-2.1 2.1'];
/**
 * Adds the two horizontal rays at the height that suits the lamp, 16 or 15 here. `strip` doesn't
 * use this, because its whole set of rays sits 3 units lower.
 */
const raysAt = (y: number) => [...RAYS, `M1 ${y}h3`, `M28 ${y}h3`];

/** The lamps by shape, each with five rays of light. */
export const lamps: Record<string, LineDrawing> = {
  e27: {
    lines: [
      ...raysAt(16),
      'M10 16a6 6 0 0 1 12 0ZM10 16c0 4.5 3.5 5.5 3.5 10h5c0-4.5 3.5-5.5 3.5-10M13.5 26v4h5v-4',
    ],
  },
  e14: {
    lines: [
      ...raysAt(16),
      'M16 8c2 3 3 6.5 3 11 0 3.5-1 6-3 7-2-1-3-3.5-3-7 0-4.5 1-8 3-11ZM13 20h6M16 26v5',
    ],
  },
  g95: { lines: [...raysAt(16), 'M14 23.75a8 8 0 1 1 4 0V30h-4ZM14 26h4'] },
  gu10: {
    lines: [
      ...raysAt(15),
      'M8 16h16c0 4.2-2.5 6.5-6 8h-4c-3.5-1.5-6-3.8-6-8Z',
      rect(14, 24, 4, 4),
      'M14 28v3M18 28v3',
    ],
  },
  strip: {
    lines: [
      'M16 4v3',
      'M4.2 8.2l2.1 2.1',
      'M27.8 8.2l-2.1 2.1',
      'M1 19h3',
      'M28 19h3',
      'M18 20a2 2 0 0 0-4 0a4.25 4.25 0 0 0 8.5 0a6.75 6.75 0 0 0-13.5 0c0 3-.5 5-2 6.7',
    ],
  },
};

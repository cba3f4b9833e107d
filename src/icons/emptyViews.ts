/*
 * Composes large illustrations on a canvas of 220 × 170 units. A scene lists its shapes from back
 * to front, so their order decides what covers what. Device drawings come from the 40-unit grid
 * and are moved and enlarged with `bold`. The scenes draw their outlines with different colour
 * props, such as `iconLineColor` for the room and `textColor` for the timer, and callers must
 * supply the right ones.
 */
import { AudioLines, EighthNotes, Workflow } from 'lucide';
import { picture } from './drawing/Drawing';
import { lamp, purifier, vacuum } from './drawing/deviceShapes';
import { FIXED_COLORS } from './drawing/fixedColors';
import { circle, ellipse, rect } from './drawing/paths';
import { area, fill, line, type Paint, place, type Shape } from './drawing/shapes';

const WIDTH = 220;
const HEIGHT = 170;

const scene = (draw: () => readonly Shape[]) => picture(draw, WIDTH, HEIGHT);

const glow = (paint: Paint = 'primaryColor') => fill(circle(110, 82, 72), paint, 0.3);
const floor = (paint: Paint) => line('M24 152h172', paint, 3);
/**
 * Thickens lines by half before `place`, which then keeps their thickness: a device's 2 becomes 3,
 * like most outlines around it. Shapes without a line width stay as they are.
 */
const bold = (shapes: readonly Shape[], x: number, y: number, scale: number) =>
  place(
    shapes.map((shape) => (shape.width ? { ...shape, width: shape.width * 1.5 } : shape)),
    x,
    y,
    scale,
  );
const plus = (x: number, y: number): Shape[] => [
  fill(circle(x, y, 15), 'primaryColor'),
  line(`M${x - 6} ${y}h12M${x} ${y - 6}v12`, FIXED_COLORS.ink, 3),
];

/** A living room with a sofa, a lamp and a window. */
export const RoomEmptyView = scene(() => [
  glow(),
  area(rect(46, 24, 52, 48, 5), 'cardColor', 'iconLineColor', 3),
  line('M53 40l9-9M79 40l9-9M79 65l9-9', 'whiteColor'),
  line('M72 24v48M46 48h52', 'iconLineColor', 3),
  area('M150 58l7-28h20l7 28Z', 'primaryColor', 'iconLineColor', 3),
  line('M167 58v92M154 150h26', 'iconLineColor', 3),
  area('M58 112V96a10 10 0 0 1 10-10h54a10 10 0 0 1 10 10v16Z', 'cardColor', 'iconLineColor', 3),
  area(
    'M44 112a8 8 0 0 1 16 0v10h70v-10a8 8 0 0 1 16 0v22a8 8 0 0 1-8 8H52a8 8 0 0 1-8-8Z',
    'primaryColor',
    'iconLineColor',
    3,
  ),
  line('M95 86v36M54 142v8M136 142v8', 'iconLineColor', 3),
  fill(ellipse(95, 158, 62, 5), 'illustratorColor', 0.5),
  floor('iconLineColor'),
]);

/**
 * Turns the lamp upside down around (20, 20), the centre of its grid. `place` puts its own
 * transform in front of this one, so the lamp is turned first, then enlarged and moved.
 */
const hanging = lamp('e27', 'iconColor', 'primaryColor').map((shape) => ({
  ...shape,
  transform: 'rotate(180 20 20)',
}));
/**
 * The offsets make the parts meet: the purifier's lower edge at 36 lands on 66 + 36 × 2.3 = 148.8,
 * just above the floor at 152.
 */
export const DeviceEmptyView = scene(() => [
  glow(),
  line('M110 6v14', 'iconColor', 3),
  ...bold(hanging, 76, 14, 1.7),
  ...bold(purifier('iconColor', 'primaryColor'), 20, 66, 2.3),
  ...bold(vacuum('iconColor'), 122, 81, 1.9),
  floor('iconColor'),
]);

/**
 * The discs in `backgroundColor` hide the large ellipse behind each lamp. The middle disc sits 14
 * higher, and so does its lamp.
 */
export const GroupEmptyView = scene(() => [
  glow(),
  { ...line(ellipse(110, 88, 88, 58), 'textColor', 3), opacity: 0.35 },
  ...[22, 82, 142].flatMap((x, index) => [
    fill(circle(x + 28, index === 1 ? 78 : 92, 33), 'backgroundColor'),
    line(circle(x + 28, index === 1 ? 78 : 92, 33), 'textColor', 3),
    ...bold(lamp('e27', 'textColor', 'primaryColor'), x + 4, index === 1 ? 53 : 67, 1.2),
  ]),
]);

export const TimerEmptyView = scene(() => [
  glow(),
  fill('M110 90V42a48 48 0 0 1 41.6 72Z', 'primaryColor'),
  line(`${circle(110, 90, 56)}M98 16h24M110 16v18M154 36l9 9`, 'textColor', 3),
  line('M110 42v7M158 90h-7M110 138v-7M62 90h7', 'textColor', 3),
  line('M110 90V58M110 90l21 12', 'textColor', 5),
  fill(circle(110, 90, 5), 'textColor'),
]);

/** A calendar page on which some days are marked, with a plus sign. */
export const RoutineEmptyView = scene(() => [
  glow(),
  line(`${rect(48, 32, 124, 112, 14)}M48 62h124M78 20v22M142 20v22`, 'textColor', 3),
  ...[0, 1, 2, 3].flatMap((column) =>
    [0, 1].map((row) => {
      const cell = rect(62 + column * 26, 76 + row * 30, 18, 18, 5);
      // Fills three of the eight days, counted from 0: column 1 in row 0, and columns 0 and 3 in
      // row 1, as (3 + 1) % 3 is 1.
      return (column + row) % 3 === 1 ? fill(cell, 'primaryColor') : line(cell, 'textColor', 2);
    }),
  ),
  ...plus(172, 142),
]);

/** A box with a tick, connected to a box with a plus sign: one event leads to another. */
export const AutomationEmptyView = scene(() => [
  fill(circle(110, 82, 72), 'iconColor', 0.08),
  ...place([line(Workflow, 'iconColor', 3)], 50, 22, 5),
  line('M74 57l8 8 14-16M125 107h20M135 97v20', 'iconColor', 4),
]);

export const MusicSyncEmptyView = scene(() => [
  glow(),
  ...place([{ ...line(AudioLines, 'primaryColor', 9), opacity: 0.6 }], 32, 4, 6.5),
  ...place(
    [
      fill('M9 4.9L21 2V6L9 9Z', 'textColor'),
      line(EighthNotes, 'textColor', 4),
      fill(`${circle(6, 19, 3)}${circle(18, 16, 3)}`, 'textColor'),
    ],
    62,
    36,
    4,
  ),
]);

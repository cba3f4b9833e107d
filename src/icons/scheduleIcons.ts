/*
 * Draws the icons for schedules, timers and routines, and the buttons for editing them. The
 * buttons are Lucide symbols on a disc, while the larger pictures use the grid of the device
 * shapes, so that a lamp or vacuum can be placed in them directly. Tasks combine such a picture
 * with a small clock in the lower right corner.
 */
import { EighthNotes, EllipsisVertical, Eye, Pencil, Trash } from 'lucide';
import { picture } from './drawing/Drawing';
import { DEVICE_GRID, lamp, vacuum } from './drawing/deviceShapes';
import { FIXED_COLORS } from './drawing/fixedColors';
import { circle, ellipse, rect } from './drawing/paths';
import { area, fill, line, onDisc, type Paint, place, type Shape } from './drawing/shapes';

export const EditIcon = picture(() => onDisc([line(Pencil)], 28, 0.65), 28);
export const KebabMenuIcon = picture(() => [area(EllipsisVertical, 'iconColor')]);
export const PreviewIcon = picture(() => onDisc([line(Eye)], 32, 0.8), 32);
export const TrashIcon = picture(
  () => onDisc([line(Trash, FIXED_COLORS.paper)], 32, 0.72, FIXED_COLORS.red),
  32,
);

/** The icon for playing nature sounds: a note with a leaf as its flag. */
export const ActionButton = picture(
  () => [
    fill(circle(20, 20, 19), FIXED_COLORS.green),
    fill(ellipse(15.7, 28, 4.3, 3.7), FIXED_COLORS.paper),
    line('M19 28V10', FIXED_COLORS.paper, 2),
    area('M19 10c7.5-1 12 3 11.5 10.5C23 21 19 17 19 10Z', FIXED_COLORS.paper, FIXED_COLORS.paper),
    line('M21.5 12.5l5 5', FIXED_COLORS.green, 1.5),
  ],
  DEVICE_GRID,
);

/**
 * Derives the hands from the radius, so the clock can have any size. For (30, 30) and r = 8, they
 * run from (30, 26) to the centre and on to about (33.3, 32), which reads as four o'clock.
 */
const clock = (x: number, y: number, r: number, face: Paint, hands: Paint): Shape[] => [
  area(circle(x, y, r), face, hands),
  line(`M${x} ${y - r / 2}V${y}L${x + r / 2.4} ${y + r / 4}`, hands),
];

/**
 * Shrinks the device and moves it up and left to make room. The clock comes last, because its
 * filled face has to cover the part of the device behind it.
 */
const task = (drawDevice: () => readonly Shape[]) =>
  picture(
    () => [...place(drawDevice(), -2, -2, 0.9), ...clock(30, 30, 8, 'cardColor', 'iconColor')],
    DEVICE_GRID,
  );
export const TaskForLamp = task(() => lamp('e27'));
export const TaskForVacuumCleaner = task(() => vacuum());
export const SoundTask = picture(
  () => [...place([line(EighthNotes)], 2, 1, 1.1), ...clock(31, 31, 7, 'cardColor', 'iconColor')],
  DEVICE_GRID,
);

/**
 * The coloured sector is a third of the circle, from the top to (33.9, 28), and the hands lie
 * along its two edges. The line comes second so that it stays visible on the sector.
 */
export const TaskIconRoutine = picture(
  () => [
    fill('M20 20V4a16 16 0 0 1 13.9 24Z', 'primaryColor'),
    line(`${circle(20, 20, 16)}M20 10V20l7 4`, 'textColor'),
  ],
  DEVICE_GRID,
);

/** The sun on the horizon. */
export const TaskIconSun = picture(
  () => [
    area('M10 28a10 10 0 0 1 20 0Z', FIXED_COLORS.sun, FIXED_COLORS.amber),
    line('M3 28h34M20 6v5M6.5 14.5l3.6 3.6M33.5 14.5l-3.6 3.6M12 34h16', FIXED_COLORS.amber),
  ],
  DEVICE_GRID,
);

/** A calendar page with circular arrows. */
export const RoutineItemIcon = picture(
  () => [
    line(`${rect(5, 7, 30, 28, 5)}M5 15.5h30M13 3.5v6M27 3.5v6`),
    line(
      'M13.5 25a6.5 6.5 0 0 1 11.5-4M25.5 17.5v4h-4M26.5 26a6.5 6.5 0 0 1-11.5 4M14.5 33v-3.5h4',
      'accentColor',
    ),
  ],
  DEVICE_GRID,
);

/**
 * The sector is a quarter turn with radius 11, which leaves a gap of 3 to the ring with radius 14.
 */
export const TimerItemIcon = picture(
  () => [
    fill('M20 22.5V11.5a11 11 0 0 1 11 11Z', 'accentColor'),
    line(`${circle(20, 22.5, 14)}M16 3.5h8M20 3.5v5M31.5 9l2 2M20 22.5V14`),
  ],
  DEVICE_GRID,
);

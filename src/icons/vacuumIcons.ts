/*
 * Draws the icons of a robot vacuum: its dock, cleaning modes, suction levels, steering arrows,
 * brushes and filter. An icon is a `picture` around a function that returns its shapes, and the
 * second argument, where given, is the size of the canvas. The four suction icons share one
 * function and differ only in the angle of the pointer.
 */
import { ChevronDown, ChevronLeft, ChevronRight, ChevronUp, HousePlug } from 'lucide';
import { picture } from './drawing/Drawing';
import { circle, type Outline, rect } from './drawing/paths';
import { fill, line, place, type Shape } from './drawing/shapes';

export const Dock = picture(() => [line(HousePlug)]);

// The icons for the cleaning modes show the robot as a dot, and its path as a line.
export const Smart = picture(() => [line('M4 4.5h16v5H4v5h16v5H8'), fill(circle(5.5, 19.5, 2.5))]);
export const SurfaceEco = picture(() => [line('M4 20L8.5 5l5 13L20 6.5'), fill(circle(20, 5.5, 2.5))]);
export const Spot = picture(() => [
  line('M12 12a2 2 0 0 1 4 0a4 4 0 0 1-8 0a6 6 0 0 1 12 0a8 8 0 0 1-14 5.3'),
  fill(circle(5.5, 17, 2.5)),
]);
export const Edge = picture(() => [
  line('M4 20V6a2 2 0 0 1 2-2h14M10 14.5V12a2 2 0 0 1 2-2h8'),
  fill(circle(10, 19, 2.5)),
]);

const DIAL_START = -120;
/**
 * Angles count clockwise from the top, because x adds the sine and y subtracts the cosine:
 * `onDial(9, 0)` is "12.00 4.50", straight above the centre at 12, 13.5.
 */
const onDial = (radius: number, degrees: number) => {
  const angle = (degrees * Math.PI) / 180;
  return `${(12 + radius * Math.sin(angle)).toFixed(2)} ${(13.5 - radius * Math.cos(angle)).toFixed(2)}`;
};

/** The dial is filled up to its pointer. */
function suction(degrees: number): Shape[] {
  // An SVG arc needs its large-arc flag once it spans more than 180°, or a shorter arc around
  // another centre is drawn. From -120, a pointer at 115 spans 235° and sets the flag; one at 35
  // spans 155° and doesn't.
  const arc = (from: number, to: number) =>
    `M${onDial(9, from)}A9 9 0 ${to - from > 180 ? 1 : 0} 1 ${onDial(9, to)}`;
  return [
    { ...line(arc(DIAL_START, -DIAL_START)), opacity: 0.3 },
    line(`${arc(DIAL_START, degrees)}M12 13.5L${onDial(5, degrees)}`),
    fill(circle(12, 13.5, 2)),
  ];
}
export const Eco = picture(() => suction(-75));
export const DefaultSP = picture(() => suction(-25));
export const Max = picture(() => suction(35));
export const Maxx = picture(() => suction(115));

/**
 * Lucide draws on a grid of 24, so the factor 4 / 3 fills the canvas of 32.
 */
const arrow = (symbol: Outline) => picture(() => place([line(symbol, 'iconColor', 3)], 0, 0, 4 / 3), 32);
export const JoyStickForward = arrow(ChevronUp);
export const JoyStickBack = arrow(ChevronDown);
export const JoyStickLeft = arrow(ChevronLeft);
export const JoyStickRight = arrow(ChevronRight);

export const MainBrush = picture(
  () => [
    line(`${rect(5, 13, 30, 14, 3)}M2 20h3M35 20h3`),
    line(
      'M9 27c0-6 5-8 5-14M15.5 27c0-6 5-8 5-14M22 27c0-6 5-8 5-14M28.5 27c0-5 2.5-6 4-9',
      'iconColor',
      1.5,
    ),
  ],
  40,
);

export const Sidebrush = picture(
  () => [
    line(circle(20, 20, 4)),
    ...[0, 120, 240].map((angle) => ({
      ...line('M20 16L15.5 4M20 16V3.5M20 16L24.5 4'),
      transform: `rotate(${angle} 20 20)`,
    })),
  ],
  40,
);

export const Filter = picture(
  () => [
    line(rect(5, 8, 30, 24, 3)),
    line('M10 13v14M15 13v14M20 13v14M25 13v14M30 13v14'),
    line('M17 4.5h6'),
  ],
  40,
);

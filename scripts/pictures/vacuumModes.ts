import { type Drawing, toSvg } from './svg.ts';

/**
 * The size of the pictures, in points. They show the vacuum in a room, from above. The app cuts off the top and bottom,
 * and shows 216 points of the height. The room is 176 points high, so it is fully visible.
 */
const WIDTH = 360;
const HEIGHT = 356;
const MIDDLE = { x: 180, y: 194 };
const [LEFT, TOP, RIGHT, BOTTOM] = [62, 137, 298, 251];

/**
 * The frame of the room. The app shifts this picture up by ten points more than the animations, so the frame is drawn
 * ten points further down.
 */
export const roomFrame: Drawing = {
  width: WIDTH,
  height: HEIGHT,
  content: `<rect x="20" y="116" width="320" height="176" rx="26" opacity=".26"/>
    <rect x="22" y="118" width="316" height="172" rx="24" fill="none" stroke="#000" stroke-width="4"/>
    <path d="M150 118h60v7a7 7 0 0 1-7 7h-46a7 7 0 0 1-7-7z"/>
    <g opacity=".3"><circle cx="312" cy="264" r="15"/><rect x="34" y="130" width="44" height="22" rx="7"/></g>`,
};

type Point = readonly [number, number];

/** The few colours of the animations. None is translucent, since GIF pixels are either opaque or transparent. */
export const PALETTE = ['#000000', '#ffffff', '#d5dbe4', '#7c8798', '#2b3140', '#f2b632', '#2fb5e6'];

function robot([x, y]: Point, heading: number, light = '#2fb5e6'): string {
  return `<g transform="translate(${x.toFixed(1)} ${y.toFixed(1)}) rotate(${heading.toFixed(1)})">
    <path d="M-17 -17l-9 -5M-17 -17l-5 -9M-17 -17l-11 2" stroke="#7c8798" stroke-width="2.5" stroke-linecap="round"/>
    <circle r="25" fill="#2b3140"/><circle r="22" fill="#ffffff"/><path d="M-17 -7a18 18 0 0 1 34 0" fill="none" stroke="#7c8798" stroke-width="2.5"/>
    <circle r="8" fill="#2b3140"/><path d="M-7 14h14" stroke="${light}" stroke-width="4" stroke-linecap="round"/></g>`;
}

/**
 * Draws the robot on its path, with a line along the part that is already covered. `share` is that part's share of the
 * path's length, from 0 to 1.
 */
function along(way: readonly Point[], share: number, light?: string): string {
  const lengths = way.slice(1).map(([x, y], index) => Math.hypot(x - way[index]![0], y - way[index]![1]));
  const total = lengths.reduce((sum, length) => sum + length, 0);
  let rest = share * total;
  let leg = 0;
  while (leg < lengths.length - 1 && rest > lengths[leg]!) rest -= lengths[leg++]!;
  const [from, to] = [way[leg]!, way[leg + 1]!];
  const part = Math.min(rest / (lengths[leg]! || 1), 1);
  const at: Point = [from[0] + (to[0] - from[0]) * part, from[1] + (to[1] - from[1]) * part];
  const heading = (Math.atan2(to[0] - from[0], from[1] - to[1]) * 180) / Math.PI;
  const trail = [...way.slice(0, leg + 1), at].map((point) =>
    point.map((value) => value.toFixed(1)).join(' '),
  );
  const line = `<path d="M${trail.join('L')}" fill="none" stroke-linecap="round" stroke-linejoin="round"`;
  return `${line} stroke="#ffffff" stroke-width="9"/>${line} stroke="#7c8798" stroke-width="3.5" stroke-dasharray="1 9"/>${robot(at, heading, light)}`;
}

const rows = [0, 1, 2, 3].map((row) => TOP + (row * (BOTTOM - TOP)) / 3);
const smart = rows.flatMap((y, row): Point[] =>
  row % 2
    ? [
        [RIGHT, y],
        [LEFT, y],
      ]
    : [
        [LEFT, y],
        [RIGHT, y],
      ],
);

const spiral = Array.from({ length: 90 }, (_, index): Point => {
  const [angle, radius] = [index * 0.2, (index / 89) * 58];
  return [MIDDLE.x + radius * 1.15 * Math.cos(angle), MIDDLE.y + radius * Math.sin(angle)];
});

const walls: Point[] = [
  [LEFT, BOTTOM],
  [LEFT, TOP],
  [RIGHT, TOP],
  [RIGHT, BOTTOM],
  [LEFT, BOTTOM],
];

const bounces: Point[] = [
  [LEFT, BOTTOM],
  [150, TOP],
  [214, BOTTOM],
  [RIGHT, 168],
  [186, TOP],
  [LEFT, 196],
  [132, BOTTOM],
  [RIGHT, 214],
];

const home = Array.from({ length: 30 }, (_, index): Point => {
  const share = index / 29;
  const across = 1 - (1 - share) ** 2;
  return [LEFT + (MIDDLE.x - LEFT) * across, BOTTOM - (BOTTOM - TOP) * share ** 2];
});

const bolt =
  '<path d="M186 176l-12 17h8l-4 13 13-18h-8z" fill="#f2b632" stroke="#2b3140" stroke-width="2" stroke-linejoin="round"/>';

/** For each animation, a function that draws it at a moment of the loop, from 0 to 1. */
const MODES: Record<string, (moment: number) => string> = {
  vacuum_standby: (moment) => {
    const breath = Math.sin(moment * Math.PI);
    return `<circle cx="${MIDDLE.x}" cy="${MIDDLE.y}" r="${(30 + 10 * breath).toFixed(1)}" fill="none" stroke="#2fb5e6" stroke-width="${(1 + 2.5 * (1 - breath)).toFixed(1)}"/>${robot([MIDDLE.x, MIDDLE.y], 0)}`;
  },
  vacuum_docking: (moment) =>
    moment < 0.7
      ? along(home, moment / 0.7)
      : `${robot(home.at(-1)!, 0, '#f2b632')}${Math.floor(moment * 20) % 2 ? bolt : ''}`,
  vacuum_edge_corners: (moment) => along(walls, moment),
  vacuum_spot: (moment) => along(spiral, moment),
  vacuum_surface_eco: (moment) => along(bounces, moment),
  vacuum_smart: (moment) => along(smart, moment),
};

export const FRAMES = 48;
export const FRAME_TIME = 80;

export const vacuumModes = Object.entries(MODES).map(([name, draw]) => ({
  name,
  frames: Array.from({ length: FRAMES }, (_, index) =>
    toSvg({ width: WIDTH, height: HEIGHT, content: draw(index / FRAMES) }, 3),
  ),
}));

/*
 * Builds five documents of 300 frames from shared timing. In four of them `holding` moves a hand
 * to a button and fills a ring while it stays there, and the product's lights start at `RELEASED`.
 * The lamp has a clock of its own instead: its hand, switch, light and counting dots all follow
 * `SWITCH_CYCLES`. Layers are listed from top to bottom, so the hand comes first and the product
 * last. Key frames have to stay in rising order up to `FRAMES`, which limits how far the times can
 * be moved.
 */
import { lamp, purifier, SHIELD_BLADES, shield, vacuum } from '#/icons/drawing/deviceShapes';
import { FIXED_COLORS } from '#/icons/drawing/fixedColors';
import { circle, rect } from '#/icons/drawing/paths';
import { fixedColorLayer, hand, onDevice, product } from './deviceDrawings';
import { animation, type Layer } from './lottie/animation';
import { filled, stroked } from './lottie/shapes';
import { hold, type Point, track } from './lottie/tracks';

// These animations show how to reset each product by hand, as described in the help texts next to them.

const FRAMES = 300;
/**
 * The hand arrives at this frame, and the ring starts to fill.
 */
const PRESSED = 40;
/**
 * The ring is full, the hand leaves and the lights begin. `flashing` continues from here with
 * plain numbers, 16 frames apart from 206 on, so they have to be moved along with this value.
 */
const RELEASED = 190;
/**
 * How far the hand stands from the button before and after the press: a little to the right and
 * below.
 */
const AWAY: Point = [3, 8];

/** A hand comes, holds a button while a ring fills up, and lets go. */
const holding = (button: Point, tip: Point = button, lean = 0): Layer[] => [
  fixedColorLayer('hand', hand(tip, lean), {
    offset: track<Point>(
      [0, AWAY],
      [PRESSED, [0, 0]],
      [RELEASED, [0, 0]],
      [RELEASED + 30, AWAY],
      [FRAMES, AWAY],
    ),
  }),
  {
    nm: 'time',
    color: FIXED_COLORS.blue,
    pieces: [
      stroked(`M${button[0]} ${button[1] - 19}a19 19 0 1 1 -.1 0`, {
        width: 6,
        drawn: track([0, 0], [PRESSED, 0], [RELEASED, 100], [FRAMES, 100]),
      }),
    ],
    motion: { opacity: track([0, 0], [PRESSED, 100], [RELEASED + 20, 100], [RELEASED + 50, 0], [FRAMES, 0]) },
  },
];

/** Flashes after the button is released, which shows that the reset has worked. */
const flashing = hold(
  [0, 0],
  [RELEASED, 100],
  [206, 0],
  [222, 100],
  [238, 0],
  [254, 100],
  [270, 0],
  [286, 100],
  [FRAMES, 0],
);

/**
 * Draws a Wi-Fi symbol upwards from its dot at `x`, `y`. For 158, 62 the arcs span 149 to 167 at
 * height 53 and 141 to 175 at height 44. As it is a single path, the whole symbol flashes at once.
 */
const wifi = (x: number, y: number) =>
  stroked(`M${x} ${y}v.1M${x - 9} ${y - 9}a13 13 0 0 1 18 0M${x - 17} ${y - 18}a25 25 0 0 1 34 0`, {
    width: 5,
  });

/**
 * The purifier's paths are cut off where `M15 21.5` begins, which leaves that detail of the icon
 * out. A path without this text stays whole, because `split` then returns it as the only element.
 * If the icon's coordinates change, the detail therefore comes back without an error.
 */
export const AIR_PUVRA_HELP_CENTER = animation('reset purifier', { frames: FRAMES }, [
  ...holding([84, 122]),
  fixedColorLayer('button', [
    stroked('M80 115l12 7-12 7Z', { width: 4 }),
    filled(circle(84, 122, 13), { color: FIXED_COLORS.mist }),
  ]),
  {
    nm: 'ring',
    color: FIXED_COLORS.blue,
    pieces: [filled(rect(45, 61, 78, 17))],
    motion: { opacity: flashing },
  },
  { nm: 'wifi', color: FIXED_COLORS.blue, pieces: [wifi(158, 62)], motion: { opacity: flashing } },
  fixedColorLayer(
    'purifier',
    product(
      purifier().map((shape) => ({ ...shape, d: shape.d.split('M15 21.5')[0]! })),
      rect(9, 4, 22, 32, 5),
      [84, 92],
      142,
    ),
  ),
]);

/**
 * The ring is centred at 92, midway between the buttons at 80 and 104, because it stands for both.
 * The fingertip has its own point, which lies on the right button.
 */
export const VC_HELP_CENTER = animation('reset vacuum', { frames: FRAMES }, [
  ...holding([92, 118], [98, 120]),
  fixedColorLayer('buttons', [
    stroked(`${circle(80, 118, 8)}${circle(104, 118, 8)}`, { width: 4 }),
    filled(`${circle(80, 118, 8)}${circle(104, 118, 8)}`, { color: FIXED_COLORS.sun }),
  ]),
  { nm: 'wifi', color: FIXED_COLORS.blue, pieces: [wifi(92, 80)], motion: { opacity: flashing } },
  fixedColorLayer('vacuum', product(vacuum('iconColor', []), circle(20, 20, 16), [92, 92], 170)),
]);

/**
 * Both edges of the roll in one path. The light, the outline and the body share it, so the light
 * covers the strip exactly.
 */
const COIL = `${circle(72, 70, 50)}${circle(72, 70, 25)}`;
/**
 * The button's point is repeated as the tip only because the lean is the third parameter. The
 * seven lights of the strip sit about 37 from its centre, roughly midway between the edges at 25
 * and 50; the place at the bottom stays empty.
 */
export const BANDIX_HELP_CENTER = animation('reset strip', { frames: FRAMES }, [
  ...holding([132, 144], [132, 144], -38),
  fixedColorLayer('box', [
    stroked(circle(132, 144, 9), { width: 4 }),
    filled(circle(132, 144, 9), { color: FIXED_COLORS.sun }),
    stroked(`${rect(106, 124, 52, 40, 8)}M72 120h20q14 0 14 14`, { width: 4 }),
    filled(rect(106, 124, 52, 40, 8), { color: FIXED_COLORS.paper }),
  ]),
  {
    nm: 'light',
    color: FIXED_COLORS.blue,
    pieces: [filled(COIL, { opacity: 80 })],
    motion: { opacity: flashing },
  },
  fixedColorLayer('strip', [
    stroked(COIL, { width: 4 }),
    stroked('M72 33v.1M98 44v.1M109 70v.1M98 96v.1M46 96v.1M35 70v.1M46 44v.1', {
      width: 7,
      color: FIXED_COLORS.amber,
    }),
    filled(COIL, { color: FIXED_COLORS.paper }),
  ]),
]);

/** A lamp is reset by turning its wall switch off and on five times. */
const SWITCH_CYCLES = [0, 1, 2, 3, 4];
/**
 * Off for 25 frames, then on for 25, in each cycle. The last switch-on is at frame 225 and lasts
 * until 300. Up to six cycles fit; a seventh would start at frame 300, where the closing key
 * already is.
 */
const power = hold(
  ...SWITCH_CYCLES.flatMap((cycle): [number, number][] => [
    [cycle * 50, 0],
    [cycle * 50 + 25, 100],
  ]),
  [FRAMES, 0],
);
/**
 * Its middle is at height 89, where the switch draws a line across. The `on` layer fills the half
 * below that line.
 */
const rocker = rect(134, 62, 36, 54, 6);
/**
 * The hand reaches the rocker at `cycle * 50 + 25`, the same frame at which `power` turns on and
 * the next dot lights up. These three places repeat the formula and have to change together. The
 * dots stay lit until the last frame, so they count the cycles.
 */
export const LAMP_HELP_CENTER = animation('reset lamp', { frames: FRAMES }, [
  fixedColorLayer('hand', hand([154, 104]), {
    offset: track<Point>(
      ...SWITCH_CYCLES.flatMap((cycle): [number, Point][] => [
        [cycle * 50, [4, 12]],
        [cycle * 50 + 25, [0, 0]],
      ]),
      [FRAMES, [4, 12]],
    ),
  }),
  {
    nm: 'on',
    color: FIXED_COLORS.sun,
    pieces: [filled('M134 89h36v21a6 6 0 0 1-6 6h-24a6 6 0 0 1-6-6Z')],
    motion: { opacity: power },
  },
  fixedColorLayer('switch', [
    stroked(`${rect(122, 46, 60, 86, 10)}${rocker}M134 89h36`, { width: 4 }),
    filled(rect(122, 46, 60, 86, 10), { color: FIXED_COLORS.paper }),
  ]),
  ...SWITCH_CYCLES.map(
    (cycle): Layer => ({
      nm: `time ${cycle + 1}`,
      color: FIXED_COLORS.green,
      pieces: [filled(circle(28 + cycle * 20, 184, 6))],
      motion: { opacity: hold([0, 25], [cycle * 50 + 25, 100], [FRAMES, 25]) },
    }),
  ),
  {
    nm: 'light',
    color: FIXED_COLORS.sun,
    pieces: [
      filled('M62 42a38 38 0 0 1 25 67c-6 5-9 11-9 20H46c0-9-3-15-9-20a38 38 0 0 1 25-67Z'),
      filled(circle(62, 80, 56), { opacity: 25 }),
    ],
    motion: { opacity: power },
  },
  fixedColorLayer(
    'lamp',
    product(
      lamp('e27'),
      'M20 4a11 11 0 0 1 7.2 19.3c-1.7 1.5-2.7 3.2-2.7 5.7h-9c0-2.5-1-4.2-2.7-5.7A11 11 0 0 1 20 4Z',
      [62, 98],
      140,
    ),
  ),
]);

/**
 * Joined into one path, so that each light and the white body cover all blades at once.
 */
const BLADES = SHIELD_BLADES.join('');
/**
 * The lights take turns of 18 frames: red from 190, blue from 208, green from 226, and then red
 * again from 244, because 54 is three turns. The last green turn ends at frame 298, so there are
 * only two frames to spare before `FRAMES`.
 */
export const LIFTMYGLOW_HELP_CENTER = animation('reset shield', { frames: FRAMES }, [
  ...holding([130, 152], [130, 152], -38),
  fixedColorLayer('box', [
    stroked(circle(130, 152, 8), { width: 4 }),
    filled(circle(130, 152, 8), { color: FIXED_COLORS.sun }),
    stroked(`${rect(104, 136, 52, 32, 8)}M82 134c0 14 6 18 22 18`, { width: 4 }),
    filled(rect(104, 136, 52, 32, 8), { color: FIXED_COLORS.paper }),
  ]),
  ...[FIXED_COLORS.red, FIXED_COLORS.blue, FIXED_COLORS.green].map(
    (color, index): Layer => ({
      nm: `light ${index + 1}`,
      color,
      pieces: [filled(onDevice(BLADES, [82, 74], 130))],
      motion: {
        opacity: hold(
          [0, 0],
          [RELEASED + index * 18, 100],
          [RELEASED + index * 18 + 18, 0],
          [RELEASED + index * 18 + 54, 100],
          [RELEASED + index * 18 + 72, 0],
          [FRAMES, 0],
        ),
      },
    }),
  ),
  fixedColorLayer('shield', product(shield(), BLADES, [82, 74], 130)),
]);

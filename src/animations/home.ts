/*
 * Draws three looping scenes on the default 208-wide canvas: a house whose windows and wireless
 * waves light up, a map on which a route is drawn, and a finger that presses a switch. Each scene
 * has its own layer maker from `createThemedLayers`, and its layers are listed from front to back.
 * Parts that belong together, such as the line and the fill of the cloud, share one track so that
 * they don't drift apart. Every track except the one that draws the route ends on its first value,
 * so the loop restarts without a jump.
 */
import { circle, rect } from '#/icons/drawing/paths';
import { animation } from './lottie/animation';
import { filled, stroked } from './lottie/shapes';
import { type Point, track } from './lottie/tracks';
import { createThemedLayers } from './themedLayers';

const LINE = { width: 4 };

const housePart = createThemedLayers('HOME');
const ROOF = 'M34 110L104 52L174 110';
/**
 * Closed through the gable at (104, 53), one unit below the tip of `ROOF`, so the fill stays under
 * the roof line. The frame layer strokes the walls without the gable, because `ROOF` already draws
 * those edges.
 */
const WALLS = 'M50 98V172H158V98L104 53Z';
const CLOUD = 'M140 52a13 13 0 0 1-2-26a18 18 0 0 1 34-3a14 14 0 0 1 4 29Z';
/**
 * Moves 12 units to the left by frame 120 and is back at frame 240, the end of the loop.
 */
const drift = track<Point>([0, [0, 0]], [120, [-12, 0]], [240, [0, 0]]);
const signal = ['M157 92v.1', 'M150 85a10 10 0 0 1 14 0', 'M143 78a20 20 0 0 1 28 0'];

export const HOME = animation('home', { frames: 240 }, [
  housePart(
    'Wifi Outlines',
    signal.map((wave, index) => {
      // The waves start at frames 30, 46 and 62 and take 14 frames each, so the last one is fully
      // lit at 76. All of them hold until 200.
      const start = 30 + index * 16;
      return stroked(wave, {
        width: index ? 4 : 7,
        opacity: track([0, 15], [start, 15], [start + 14, 100], [200, 100], [230, 15], [240, 15]),
      });
    }),
    { offset: [22, -4] },
  ),
  housePart('Cloud_Stroke Outlines', [stroked(CLOUD, LINE)], { offset: drift }),
  housePart('Cloud_Fill Outlines', [filled(CLOUD)], { offset: drift }),
  housePart('Door Outlines', [stroked('M92 172V136a3 3 0 0 1 3-3h18a3 3 0 0 1 3 3v36M109 154v.1', LINE)]),
  housePart('Fenster1 Outlines', [stroked(`${rect(62, 116, 20, 22, 2)}M72 116v22M62 127h20`, { width: 3 })]),
  housePart('Fenster2 Outlines', [
    stroked(`${rect(126, 116, 20, 22, 2)}M136 116v22M126 127h20`, { width: 3 }),
  ]),
  housePart(
    'Haus_Fläche 2 Outlines',
    [filled(`${rect(62, 116, 20, 22, 2)}${rect(126, 116, 20, 22, 2)}${circle(104, 92, 7)}`)],
    {
      opacity: track([0, 20], [60, 20], [80, 100], [200, 100], [230, 20], [240, 20]),
    },
  ),
  housePart('Haus_Rahmen 2 Outlines', [stroked(`${ROOF}M50 98V172H158V98${circle(104, 92, 9)}`, LINE)]),
  housePart('Schornstein Outlines', [stroked('M64 80V58h16v10', LINE)]),
  housePart('Haus_Rahmen Outlines', [stroked('M53 103L104 61L155 103', { width: 5, opacity: 18 })]),
  housePart('Haus_Fläche Outlines', [filled(WALLS, { opacity: 45 })]),
  housePart('Stick Outlines', [stroked('M24 172V146M24 146l-6-8M24 146l6-8M24 154l8-6', LINE)], {
    pivot: [24, 172],
    rotation: track([0, -4], [120, 5], [240, -4]),
  }),
  housePart('Base Outlines', [stroked('M12 176H196', { width: 6 })]),
]);

const mapPart = createThemedLayers('MAP');
const SHEET = 'M28 76L76 60L132 76L180 60V164L132 180L76 164L28 180Z';
/**
 * The tip is at (118, 100). With the resting offset of 8 it stops at y = 108, just above the end
 * of the route at (116, 112). The circle added inside it becomes a hole, since `filled` uses the
 * even-odd rule by default.
 */
const PIN = 'M118 28a26 26 0 0 1 26 26c0 18-18 32-26 46c-8-14-26-28-26-46a26 26 0 0 1 26-26Z';

/**
 * The pin drops past its resting place to 14 at frame 30 and settles at 8 by frame 46, while the
 * route is drawn from frame 20 to 100. The creases of the sheet run between its corners at x = 76
 * and x = 132.
 */
export const MAP = animation('map', { frames: 180 }, [
  mapPart('Geo Outlines', [filled(`${PIN}${circle(118, 54, 10)}`)], {
    offset: track<Point>([0, [0, -8]], [30, [0, 14]], [46, [0, 8]], [150, [0, 8]], [180, [0, -8]]),
  }),
  mapPart('Track Outlines', [
    stroked('M50 152C64 132 84 150 94 136S100 116 116 112', {
      width: 6,
      drawn: track([0, 0], [20, 0], [100, 100], [180, 100]),
    }),
    filled(circle(50, 152, 7)),
  ]),
  mapPart('Karte Outlines', [stroked(`${SHEET}M76 60V164M132 76V180`, LINE)]),
  mapPart('Karte_Background Outlines', [filled(SHEET, { opacity: 35 })]),
]);

const switchPart = createThemedLayers('SWITCH');
const PLATE = rect(58, 18, 92, 92, 14);
/**
 * The hand arrives at frame 40, pushes in until 52, lets go by 66 and leaves between 110 and 150.
 * All six hand layers use this track. The click strokes and the plate's brightening start at
 * frames 50 to 54 to match the push, so retime them together.
 */
const press = track<Point>(
  [0, [14, 26]],
  [40, [0, 0]],
  [52, [-3, -6]],
  [66, [0, 0]],
  [110, [0, 0]],
  [150, [14, 26]],
);
const FINGER =
  'M96 84C90 74 102 64 110 74L132 106L150 112C166 117 176 128 180 144L190 208H118L108 166C104 152 112 146 120 152L126 158L96 84Z';

/**
 * The shadow fades in and out with the hand's arrival and departure. Its fill opacity of 60
 * multiplies with the layer's, so it never gets darker than 60 percent.
 */
export const SWITCH = animation('switch', { frames: 150 }, [
  switchPart('Hand_Front_Stroke Outlines', [stroked(FINGER, LINE)], { offset: press }),
  switchPart('Hand_Front_Fill Outlines', [filled(FINGER)], { offset: press }),
  switchPart('Finger1_Back_Stroke Outlines', [stroked('M134 108C138 98 152 100 152 112', LINE)], {
    offset: press,
  }),
  switchPart('Finger1_Back_Fill Outlines', [filled('M134 108C138 98 152 100 152 112Z')], { offset: press }),
  switchPart('Finger2_Back_Stroke Outlines', [stroked('M154 113C158 104 171 108 171 122', LINE)], {
    offset: press,
  }),
  switchPart('Finger2_Back_Fill Outlines', [filled('M154 113C158 104 171 108 171 122Z')], { offset: press }),
  switchPart('Click_Strokes Outlines', [stroked('M84 60l-8-7M104 52V42', LINE)], {
    opacity: track([0, 0], [50, 0], [58, 100], [84, 0], [150, 0]),
  }),
  switchPart('Click_Strokes Outlines 2', [stroked('M124 60l8-7M78 78H68', LINE)], {
    opacity: track([0, 0], [54, 0], [62, 100], [90, 0], [150, 0]),
  }),
  switchPart('Shadow_Finger Outlines', [filled(circle(104, 80, 16), { opacity: 60 })], {
    opacity: track([0, 0], [40, 100], [110, 100], [150, 0]),
  }),
  switchPart('Schalter Outlines', [stroked(`${PLATE}${rect(76, 32, 56, 64, 8)}M76 64H132`, LINE)]),
  switchPart('Schalter_Background Outlines', [filled(PLATE)], {
    opacity: track([0, 25], [50, 25], [64, 100], [120, 100], [150, 25]),
  }),
]);

/*
 * Builds two looping-style pictures of 150 frames each, in which a phone connects to a light bulb
 * or to a round vacuum. Both start with the layers from `toDevice`, then add their own device on
 * the right. Timing links the halves: the dots and dashes light up one after another from left to
 * right, and the device brightens as the last of them peak. Tracks start and end on matching
 * values, so a repeat shows no jump.
 */
import { circle, rect } from '#/icons/drawing/paths';
import type { FilteredAnimation } from './colorFilters';
import { animation, type Layer } from './lottie/animation';
import { filled, stroked } from './lottie/shapes';
import { linear, type Point, track } from './lottie/tracks';
import { createThemedLayers } from './themedLayers';

const LINE = { width: 4 };
const PHONE = rect(14, 48, 58, 104, 10);

/** Five dashes in an arc, above the dots between the phone and the device. */
const ARC = [-64, -32, 0, 32, 64].map((middle) => {
  // Angles count clockwise from straight up, around the point 104, 96. The dash with middle 0 runs
  // from -9 to 9 degrees, which gives `M99.0 64.4A32 32 0 0 1 109.0 64.4`. Middles are 32 degrees
  // apart, so gaps of 14 degrees remain.
  const at = (degrees: number) => {
    const angle = ((middle + degrees) * Math.PI) / 180;
    return `${(104 + 32 * Math.sin(angle)).toFixed(1)} ${(96 - 32 * Math.cos(angle)).toFixed(1)}`;
  };
  return `M${at(-9)}A32 32 0 0 1 ${at(9)}`;
});

/** A phone, with dots and dashes that run from it to a device while the two are connecting. */
function toDevice(set: FilteredAnimation): Layer[] {
  const part = createThemedLayers(set);
  // The second key is at `start + 1`, so that it stays after the key at frame 0 even for the first
  // dash, whose start is 0. The last dash starts at 72 and is dim again at 116, before the final
  // key at 150.
  const flash = (start: number) =>
    track([0, 25], [start + 1, 25], [start + 14, 100], [start + 44, 25], [150, 25]);
  const dots: [string, Point, number][] = [
    ['Dot1', [84, 100], 10],
    ['Dot2', [104, 100], 40],
    ['Dot4', [124, 100], 70],
  ];
  return [
    part('Device_Control Outlines', [filled(circle(43, 88, 11))], {
      pivot: [43, 88],
      scale: track([0, 100], [10, 84], [24, 100], [150, 100]),
    }),
    part('Content Outlines', [stroked('M31 114h24M35 125h16M38 56h10', LINE)]),
    part('Device_Stroke Outlines', [stroked(PHONE, LINE)]),
    part('Device_Fill Outlines', [filled(PHONE)]),
    ...dots.flatMap(([name, pivot, start]) => {
      // Stroke and fill share this motion, and its pivot is the circle's centre, so the dot swells
      // in place without its parts drifting apart.
      const grow = {
        pivot,
        scale: track([0, 70], [start + 1, 70], [start + 14, 120], [start + 40, 70], [150, 70]),
      };
      return [
        part(`${name}_Stroke Outlines`, [stroked(circle(pivot[0], pivot[1], 5), { width: 3 })], grow),
        part(`${name}_Fill Outlines`, [filled(circle(pivot[0], pivot[1], 5))], grow),
      ];
    }),
    ...ARC.map((dash, index) =>
      part(`Line${index + 1} Outlines`, [stroked(dash, LINE)], { opacity: flash(index * 18) }),
    ),
  ];
}

const bulbPart = createThemedLayers('CONNECT');
const GLASS = 'M164 58a28 28 0 0 1 17 50c-5 4-6 8-6 13h-22c0-5-1-9-6-13a28 28 0 0 1 17-50Z';

export const CONNECT = animation('connect', { frames: 150 }, [
  ...toDevice('CONNECT'),
  bulbPart('Clicks Outlines', [stroked('M164 46V36M194 60l7-7M134 60l-7-7', LINE)], {
    opacity: track([0, 0], [84, 0], [98, 100], [130, 100], [150, 0]),
  }),
  bulbPart('Reflex Outlines', [stroked('M148 88a16 16 0 0 1 10-16', LINE)]),
  bulbPart('Lightwire Outlines', [stroked('M158 121V102l-6-10M170 121V102l6-10M158 102h12', { width: 3 })]),
  bulbPart('Gewinde1 Outlines', [stroked('M152 130h24', LINE)]),
  bulbPart('Gewinde2 Outlines', [stroked('M153 138h22', LINE)]),
  bulbPart('Gewinde3 Outlines', [stroked('M158 146h12', LINE)]),
  bulbPart('Bulb_Pink Outlines', [
    filled(GLASS, { opacity: track([0, 30], [80, 30], [96, 100], [130, 100], [150, 30]) }),
    stroked(GLASS, LINE),
  ]),
]);

const vacuumPart = createThemedLayers('CONNECT_VACUUM');
/**
 * Three spokes, 120 degrees apart and 14 long, run from 142, 74. The layer's pivot must be the
 * same point, or the spokes would swing around instead of spinning. Its 720 degrees are two whole
 * turns.
 */
const brush = [0, 120, 240].map((angle) => {
  const at = (degrees: number) => {
    const radians = ((angle + degrees) * Math.PI) / 180;
    return `${(142 + 14 * Math.sin(radians)).toFixed(1)} ${(74 - 14 * Math.cos(radians)).toFixed(1)}`;
  };
  return `M142 74L${at(0)}`;
});

export const CONNECT_VACUUM = animation('connect vacuum', { frames: 150 }, [
  ...toDevice('CONNECT_VACUUM'),
  vacuumPart('Vacuum_Primary', [filled(circle(166, 100, 10))], {
    opacity: track([0, 30], [80, 30], [96, 100], [130, 100], [150, 30]),
  }),
  vacuumPart('Vacuum_Stroke', [stroked(`${circle(166, 100, 33)}M146 88a23 23 0 0 1 40 0`, LINE)]),
  vacuumPart('Vacuum_Gray', [filled(circle(166, 100, 33), { opacity: 35 })]),
  vacuumPart('Propeler', [stroked(brush.join(''), LINE)], {
    pivot: [142, 74],
    rotation: linear([0, 0], [150, 720]),
  }),
]);

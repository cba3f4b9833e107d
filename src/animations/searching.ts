/*
 * Draws a magnifying glass for two documents of 180 frames, one that wanders around and one that
 * shakes. The glass is split into layers with different names, so each needs the same offset
 * track, or its parts would come apart. Around it, dots or crosses pulse one after another, timed
 * by their index in a list of points.
 */
import { circle } from '#/icons/drawing/paths';
import { animation } from './lottie/animation';
import { filled, stroked } from './lottie/shapes';
import { type Point, track } from './lottie/tracks';
import { createThemedLayers } from './themedLayers';

const LENS = circle(94, 88, 42);
/**
 * Starts about 45 from the centre of the lens, just outside its radius of 42, so it meets the rim
 * without showing inside.
 */
const HANDLE = 'M126 120L158 152';
const SHADE = 'M70 88a24 24 0 0 1 24-24';

/** Moves around in a slow loop, as if searching. */
const look = track<Point>([0, [0, 0]], [45, [16, -8]], [90, [6, 14]], [135, [-14, 4]], [180, [0, 0]]);

const searchPart = createThemedLayers('SEARCH');
const SPOTS: Point[] = [
  [34, 44],
  [170, 52],
  [40, 160],
  [112, 184],
];

export const SEARCH = animation('search', { frames: 180 }, [
  searchPart('Lupe Outlines', [stroked(LENS, { width: 8 })], { offset: look }),
  searchPart('Lupe_Shade Outlines', [stroked(SHADE, { width: 7 }), filled(LENS, { opacity: 22 })], {
    offset: look,
  }),
  searchPart('Lupe_Handle Outlines', [stroked(HANDLE, { width: 16 })], { offset: look }),
  ...SPOTS.map((pivot, index) => {
    // The dots start at 0, 40, 80 and 120, and the last is small again at 165. A fifth would need
    // key frames beyond the closing one at 180.
    const start = index * 40;
    return searchPart(`Dot${index + 1} Outlines`, [filled(circle(pivot[0], pivot[1], 8))], {
      pivot,
      scale: track([0, 35], [start + 1, 35], [start + 20, 100], [start + 45, 35], [180, 35]),
    });
  }),
]);

const missPart = createThemedLayers('NO_DEVICE');
const CROSSES: Point[] = [
  [30, 60],
  [58, 26],
  [140, 24],
  [176, 58],
  [182, 112],
  [32, 136],
  [66, 176],
  [118, 184],
];

/**
 * The swings shrink from 9 to 6, and the glass then rests from frame 75 to the end.
 */
const shake = track<Point>(
  [0, [0, 0]],
  [15, [-9, 0]],
  [30, [9, 0]],
  [45, [-6, 0]],
  [60, [6, 0]],
  [75, [0, 0]],
  [180, [0, 0]],
);

export const NO_DEVICE = animation('no device', { frames: 180 }, [
  missPart(
    'Lupe Outlines',
    [stroked(LENS, { width: 8 }), stroked('M82 76l24 24M106 76l-24 24', { width: 7 })],
    { offset: shake },
  ),
  missPart('Lupe_Shadow Outlines', [filled(LENS, { opacity: 22 })], { offset: shake }),
  missPart('Lupe_Handle Outlines', [stroked(HANDLE, { width: 16 })], { offset: shake }),
  ...CROSSES.map((pivot, index) => {
    const [x, y] = pivot;
    // The pulses overlap, as each takes 50 frames and the next starts after 14. The eighth starts
    // at 98 and ends at 148, before the closing key.
    const start = index * 14;
    return missPart(
      index === 0 ? 'Cross Outlines' : `Cross Outlines ${index + 1}`,
      [stroked(`M${x - 6} ${y - 6}l12 12M${x + 6} ${y - 6}l-12 12`)],
      {
        pivot,
        scale: track([0, 60], [start + 1, 60], [start + 18, 100], [start + 50, 60], [180, 60]),
      },
    );
  }),
]);

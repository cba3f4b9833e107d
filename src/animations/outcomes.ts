/*
 * Builds documents that show how something turned out or is progressing: done, vacuum completed,
 * purifier connecting and maintenance. Small functions compute the repeated parts (confetti, tick,
 * waves, cogs) from a position and a size, and `animation` puts the layers together. Layers are
 * listed from top to bottom, so a tick has to come before its disc, and a disc before the product.
 * The tracks are written for the `frames` given to the same document, so the two must change
 * together.
 */
import { Cog } from 'lucide';
import svgpath from 'svgpath';
import { purifier, vacuum } from '#/icons/drawing/deviceShapes';
import { FIXED_COLORS } from '#/icons/drawing/fixedColors';
import { circle, rect, toPathData } from '#/icons/drawing/paths';
import { fixedColorLayer, product } from './deviceDrawings';
import { animation, type Layer } from './lottie/animation';
import { filled, stroked } from './lottie/shapes';
import { linear, type Point, track } from './lottie/tracks';
import { createThemedLayers } from './themedLayers';

const CONFETTI = [
  FIXED_COLORS.sun,
  FIXED_COLORS.blue,
  FIXED_COLORS.coral,
  FIXED_COLORS.violet,
  FIXED_COLORS.green,
] as const;

/**
 * Throws 15 pieces of paper out of the centre. They arrive after 32 frames, then sink by 16 while
 * they fade, and are gone 90 frames after `start`. With `start` 16 that is frame 106 of 200.
 */
const confetti = (start: number, frames: number): Layer[] =>
  Array.from({ length: 15 }, (_, index) => {
    // The pieces are 24 degrees apart, and odd ones are turned by another 0.15 radians, about 8.6
    // degrees, so that the ring looks less regular. Piece 1 flies at about 32.6 degrees.
    const angle = (index * 2 * Math.PI) / 15 + (index % 2) * 0.15;
    // Cycles through 74, 85 and 96, so that neighbours land at different distances.
    const reach = 74 + (index % 3) * 11;
    // Angle 0 points straight up: the sine gives x, and the cosine is negated because y grows
    // downwards.
    const out: Point = [reach * Math.sin(angle), -reach * Math.cos(angle)];
    return {
      nm: `paper ${index + 1}`,
      color: CONFETTI[index % CONFETTI.length]!,
      pieces: [filled(index % 2 ? circle(104, 104, 4) : rect(100, 102, 9, 5, 1.5))],
      motion: {
        pivot: [104, 104],
        offset: track([start, [0, 0]], [start + 32, out], [start + 90, [out[0], out[1] + 16]]),
        rotation: linear([0, index * 40], [frames, index * 40 + 360]),
        opacity: track([start, 0], [start + 6, 100], [start + 60, 100], [start + 90, 0]),
      },
    };
  });

/**
 * Grows past full size to 108 percent at frame 20 and settles at 30. The pivot must be the centre
 * of the shape, or it would drift while it grows.
 */
const grow = (pivot: Point) => ({ pivot, scale: track([0, 60], [20, 108], [30, 100], [200, 100]) });
/**
 * Draws a tick as one line around a point. At 104, 104 with size 26 it goes from 78, 106.6 down to
 * 96.2, 124.8 and up to 130, 85.8. It stays undrawn until frame 22, just after the disc of `grow`
 * has reached its largest size.
 */
const tick = (
  x: number,
  y: number,
  size: number,
  color: (typeof FIXED_COLORS)[keyof typeof FIXED_COLORS] = FIXED_COLORS.paper,
) =>
  stroked(`M${x - size} ${y + size * 0.1}l${size * 0.7} ${size * 0.7} ${size * 1.3} ${-size * 1.5}`, {
    color,
    width: size / 2.6,
    drawn: track([0, 0], [22, 0], [46, 100], [200, 100]),
  });

export const DONE = animation('done', { frames: 200 }, [
  fixedColorLayer('tick', [tick(104, 104, 26)]),
  { nm: 'disc', color: FIXED_COLORS.green, pieces: [filled(circle(104, 104, 50))], motion: grow([104, 104]) },
  {
    nm: 'halo',
    color: FIXED_COLORS.green,
    pieces: [filled(circle(104, 104, 62), { opacity: 25 })],
    motion: grow([104, 104]),
  },
  ...confetti(16, 200),
]);

/**
 * The badge has half the measures of the one in `DONE`, but the confetti still starts from 104,
 * 104.
 */
export const COMPLETED_VACUUM = animation('vacuum completed', { frames: 200 }, [
  fixedColorLayer('tick', [tick(152, 146, 13)]),
  { nm: 'disc', color: FIXED_COLORS.green, pieces: [filled(circle(152, 146, 25))], motion: grow([152, 146]) },
  fixedColorLayer('vacuum', product(vacuum(), circle(20, 20, 16), [104, 104], 130)),
  ...confetti(16, 200),
]);

/**
 * Cuts three arcs from circles around 104, `y`, each about 45 degrees to both sides of the top, as
 * 0.7 is close to the sine of 45 degrees. For `y` 78 and radius 30 the arc runs from 83, 57 to
 * 125, 57.
 */
const waves = (y: number) =>
  [30, 44, 58].map((r) => `M${104 - r * 0.7} ${y - r * 0.7}A${r} ${r} 0 0 1 ${104 + r * 0.7} ${y - r * 0.7}`);

/**
 * The waves light up one after another, at frames 20, 38 and 56. The `+ 1` keeps the second key of
 * the first wave apart from its key at frame 0.
 */
export const AIR_PUVRA_CONNECTING = animation('purifier connecting', { frames: 150 }, [
  fixedColorLayer('purifier', product(purifier(), rect(9, 4, 22, 32, 5), [104, 132], 130)),
  ...waves(78).map((wave, index) => ({
    nm: `wave ${index + 1}`,
    color: FIXED_COLORS.blue,
    pieces: [stroked(wave, { width: 6 })],
    motion: {
      opacity: track([0, 20], [index * 18 + 1, 20], [index * 18 + 20, 100], [index * 18 + 70, 20], [150, 20]),
    },
  })),
  { nm: 'air', color: FIXED_COLORS.sky, pieces: [filled(circle(104, 112, 88), { opacity: 22 })] },
]);

const CLOUD = 'M54 146a34 34 0 0 1-5-67.6A52 52 0 0 1 149 66a40 40 0 0 1 5 80Z';
/**
 * Lucide icons have a 24 by 24 grid, so `12 * scale` is half the size of the scaled cog.
 * Subtracting it puts the middle of the cog at `x`, `y`, which has to match the pivot it turns
 * around.
 */
const cog = (x: number, y: number, scale: number) =>
  svgpath(toPathData(Cog))
    .scale(scale)
    .translate(x - 12 * scale, y - 12 * scale)
    .round(2)
    .toString();

/** `MAINTANANCE` is shown in place of `ENJOY`, with the same colour filters, so its layers need the same names. */
const part = createThemedLayers('ENJOY');
export const MAINTANANCE = animation('maintenance', { frames: 240 }, [
  part('Device_Control Outlines', [stroked(cog(88, 104, 2.5), { width: 5 })], {
    pivot: [88, 104],
    rotation: linear([0, 0], [240, 180]),
  }),
  part('Content Outlines', [stroked(cog(134, 118, 1.5), { width: 4 })], {
    pivot: [134, 118],
    rotation: linear([0, 0], [240, -270]),
  }),
  part('Device_Stroke Outlines', [stroked(CLOUD)]),
  part('Device_Fill Outlines', [filled(CLOUD)]),
  part('Click Outlines', [
    stroked('M74 170v.1M104 170v.1M134 170v.1', {
      width: 12,
      opacity: track([0, 20], [120, 100], [240, 20]),
    }),
  ]),
]);

import { circle, rect } from '#/icons/drawing/paths';
import { animation, filled, glowing, type Layer, type Point, track } from './lottie';

const LEVELS = { excellent: '#0FEC45', good: '#FFE255', bad: '#FF9C27', veryBad: '#F04141' } as const;
type Level = keyof typeof LEVELS;

const CENTER: Point = [120, 120];
const FRAMES = 150;

/** A speck of dust that drifts into the middle; the reading lies over it there. */
function speck(index: number, count: number): Layer {
  const angle = (index * 2.4) % (2 * Math.PI);
  const start: Point = [122 * Math.sin(angle), -122 * Math.cos(angle)];
  const from = Math.round((index * (FRAMES - 90)) / count);
  return {
    nm: `speck ${index + 1}`,
    color: '#A6A5AD',
    pieces: [filled(circle(120, 120, index % 3 === 2 ? 4 : 2))],
    motion: {
      pivot: CENTER,
      offset: track([from, start], [from + 90, [0, 0]]),
      opacity: track([from, 0], [from + 30, 45], [from + 75, 45], [from + 90, 0]),
    },
  };
}

/** The glow of an air-quality level; the worse the air, the more dust. */
const wheel = (level: Level, specks: number) =>
  animation(`wheel ${level}`, { width: 240, frames: FRAMES }, [
    ...Array.from({ length: specks }, (_, index) => speck(index, specks)),
    { nm: 'glow', color: LEVELS[level], pieces: [glowing(CENTER, 120, 85), glowing(CENTER, 104, 50)] },
  ]);

export const AIR_QUALITY_ANIMATION_EXCELLENT = wheel('excellent', 6);
export const AIR_QUALITY_ANIMATION_GOOD = wheel('good', 10);
export const AIR_QUALITY_ANIMATION_BAD = wheel('bad', 15);
export const AIR_QUALITY_ANIMATION_VERY_BAD = wheel('veryBad', 22);

/** A soft light that sweeps to and fro; screens play it at a tenth of its speed. */
const overview = (level: Level) =>
  animation(`overview ${level}`, { width: 360, height: 72, frames: 240 }, [
    {
      nm: 'light',
      color: LEVELS[level],
      pieces: [glowing([180, 36], 150, 70), filled(rect(-180, -20, 720, 112), { opacity: 12 })],
      motion: { offset: track<Point>([0, [-140, 0]], [120, [140, 0]], [240, [-140, 0]]) },
    },
  ]);

export const AQI_OVERVIEW_EXCELLENT = overview('excellent');
export const AQI_OVERVIEW_GOOD = overview('good');
export const AQI_OVERVIEW_BAD = overview('bad');
export const AQI_OVERVIEW_VERY_BAD = overview('veryBad');

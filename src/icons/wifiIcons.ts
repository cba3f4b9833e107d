/*
 * Draws the strength of a signal as a dot with three arcs above it. They are listed from the dot
 * outwards, so `strength(2)` shows the dot and the smallest arc at full opacity.
 */
import { picture } from './drawing/Drawing';
import { line } from './drawing/shapes';

const ARCS = [
  'M12 19.5v.01',
  'M8.5 16a5 5 0 0 1 7 0',
  'M5.2 12.5a9.8 9.8 0 0 1 13.6 0',
  'M2 8.8a14.5 14.5 0 0 1 20 0',
];

/** The arcs that the signal doesn't reach are faint. */
const strength = (reached: number) =>
  picture(() =>
    ARCS.map((arc, index) => ({
      ...line(arc, 'iconColor', index === 0 ? 3 : 2.25),
      opacity: index < reached ? 1 : 0.25,
    })),
  );

export const WifiStrengthExcellent = strength(4);
export const WifiStrengthGood = strength(3);
export const WifiStrengthOk = strength(2);
export const WifiStrengthBad = strength(1);

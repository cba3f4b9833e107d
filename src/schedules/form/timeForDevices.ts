/** Devices are told all at once, and what one of them misses is brought to it later. */
const MOST_MS = 2000;

/** How long a change of a schedule is shown to be under way: longer for several devices, but not for a house full of them. */
export const timeForDevices = (count: number, msForEach: number): number =>
  Math.min(count * msForEach, MOST_MS);

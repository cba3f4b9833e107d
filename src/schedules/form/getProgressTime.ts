/**
 * The longest time that a change is shown as in progress. Even many devices don't need longer, because they all get the
 * change at the same time. Devices that miss the change get it later.
 */
const MAX_PROGRESS_MS = 2000;

/** Returns how long a change to `count` devices is shown as in progress, in milliseconds. */
export const getProgressTime = (count: number, msForEach: number): number =>
  Math.min(count * msForEach, MAX_PROGRESS_MS);

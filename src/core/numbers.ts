export function roundTo(value: number, places: number): number {
  const factor = 10 ** places;
  return Math.round(value * factor) / factor;
}

/** Returns a random whole number from 1 to `n`. */
export const generateRandomInteger = (n: number): number => Math.floor(Math.random() * n) + 1;

/** Returns `value` as a whole percentage of `total`. By default, `total` is the life of an air filter in days. */
export const getPercentageRemaining = (value: number, total = 180): number =>
  Math.round(clamp((value / total) * 100, 0, 100));

export class NoNumberLeft extends Error {
  override name = 'NoNumberLeft';
}

/**
 * Returns the lowest free number for a new record, or throws `NoNumberLeft`. Devices identify records by these small
 * numbers.
 */
export function getFirstAvailableNumber(start: number, maximum: number, used: readonly number[]): number {
  const taken = new Set(used);
  let number = start;
  while (number <= maximum && taken.has(number)) number++;
  if (number > maximum) throw new NoNumberLeft('Maximum number range exceeded');
  return number;
}

export const clamp = (value: number, lowest: number, highest: number): number =>
  Math.min(highest, Math.max(lowest, value));

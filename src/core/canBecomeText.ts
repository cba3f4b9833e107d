/**
 * Whether a value out of JSON can be drawn, compared and reckoned with, and so can all that lies in it.
 * It may say `{"toString": 1}`, and whoever makes a text or a number of that fails.
 */
export const canBecomeText = (value: unknown): boolean =>
  typeof value !== 'object' ||
  value === null ||
  (!Object.hasOwn(value, 'toString') && Object.values(value).every(canBecomeText));

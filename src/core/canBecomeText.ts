/**
 * Whether a value from JSON, and everything in it, can be converted to a text or number. An object such as
 * `{"toString": 1}` can't, and would throw when it is displayed, compared or used in a calculation.
 */
export const canBecomeText = (value: unknown): boolean =>
  typeof value !== 'object' ||
  value === null ||
  (!Object.hasOwn(value, 'toString') && Object.values(value).every(canBecomeText));

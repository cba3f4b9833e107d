const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;

/** Valid data never has more levels. */
const MAX_LEVELS = 50;

/**
 * Truncates, in place, data from outside that is nested too deeply. Otherwise, the app couldn't compare or serialise
 * the data, or any object that contains it.
 */
export function limitDepth<T>(value: T, levels = MAX_LEVELS): T {
  if (!isObject(value)) return value;
  for (const [name, part] of Object.entries(value)) {
    if (levels > 0) limitDepth(part, levels - 1);
    else if (isObject(part)) (value as Record<string, unknown>)[name] = null;
  }
  return value;
}

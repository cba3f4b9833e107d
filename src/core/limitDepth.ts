const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;

/** Nothing that makes sense is nested deeper. */
const MOST_LEVELS = 50;

/**
 * Cuts off, in place, what a stranger has nested without end: neither could it be compared, nor could a text be
 * made of it again, nor of anything that holds it.
 */
export function limitDepth<T>(value: T, levels = MOST_LEVELS): T {
  if (!isObject(value)) return value;
  for (const [name, part] of Object.entries(value)) {
    if (levels > 0) limitDepth(part, levels - 1);
    else if (isObject(part)) (value as Record<string, unknown>)[name] = null;
  }
  return value;
}

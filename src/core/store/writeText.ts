/** From a whole state to a field of one of its records. */
const MOST_LEVELS = 4;

/**
 * The value as JSON. Something in it of which no text can be made costs no more than itself: a field, or the
 * entry of a list, is left out.
 */
export function writeText(value: unknown, levels = MOST_LEVELS): string | undefined {
  try {
    return JSON.stringify(value);
  } catch {
    if (levels === 0 || typeof value !== 'object' || value === null) return undefined;
    const parts = Object.entries(value).flatMap(([name, part]) => {
      const text = writeText(part, levels - 1);
      if (text === undefined) return [];
      return Array.isArray(value) ? text : `${JSON.stringify(name)}:${text}`;
    });
    return Array.isArray(value) ? `[${parts}]` : `{${parts}}`;
  }
}

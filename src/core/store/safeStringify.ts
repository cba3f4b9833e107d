/**
 * How many levels deep `safeStringify` looks for values that can't be serialised. Enough to get from the whole state to
 * a single field of a record.
 */
const MAX_LEVELS = 4;

/** Leaves out fields and list entries that can't be serialised, and keeps everything else. */
export function safeStringify(value: unknown, levels = MAX_LEVELS): string | undefined {
  try {
    return JSON.stringify(value);
  } catch {
    if (levels === 0 || typeof value !== 'object' || value === null) return undefined;
    const parts = Object.entries(value).flatMap(([name, part]) => {
      const text = safeStringify(part, levels - 1);
      if (text === undefined) return [];
      return Array.isArray(value) ? text : `${JSON.stringify(name)}:${text}`;
    });
    return Array.isArray(value) ? `[${parts}]` : `{${parts}}`;
  }
}

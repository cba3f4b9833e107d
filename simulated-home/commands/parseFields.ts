/** "brightness.percentage=40" becomes {brightness: {percentage: 40}}; what is not JSON is a text. */
export function parseFields(fields: readonly string[]): Record<string, unknown> {
  const parsed: Record<string, unknown> = {};
  for (const field of fields) {
    const [path = '', text] = field.split(/=(.*)/s);
    if (text === undefined) throw new Error(`"${field}" is not of the form name=value`);
    const keys = path.split('.');
    let target = parsed;
    for (const key of keys.slice(0, -1)) {
      target[key] ??= {};
      target = target[key] as Record<string, unknown>;
    }
    target[keys.at(-1)!] = parseValue(text);
  }
  return parsed;
}

function parseValue(text: string): unknown {
  try {
    const value: unknown = JSON.parse(text);
    // As a number, a password such as "12345678901234567890" or "1e5" would become another one.
    return typeof value === 'number' && String(value) !== text ? text : value;
  } catch {
    return text;
  }
}

/** Turns "brightness.percentage=40" into {brightness: {percentage: 40}}. Values that aren't JSON are taken as text. */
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
    const name = keys.at(-1)!;
    // A password of many digits would be rounded if it became a number.
    target[name] = name === 'password' ? text : parseValue(text);
  }
  return parsed;
}

function parseValue(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

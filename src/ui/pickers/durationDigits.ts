/*
 * Converts between durations and the digits that the user types in the duration picker. The last two digits are
 * hundredths of a second, and the digits before them are seconds, minutes and hours: "0150" is 1.5 seconds.
 */

const MS_OF_FIELDS = [3_600_000, 60_000, 1_000, 10];

/** Returns hours, minutes, seconds and hundredths as they were typed, even if that is 99 minutes. */
export function fieldsOfDigits(digits: string): [number, number, number, number] {
  const all = Number(digits || 0);
  return [
    Math.floor(all / 1_000_000),
    Math.floor(all / 10_000) % 100,
    Math.floor(all / 100) % 100,
    all % 100,
  ];
}

export const msOfDigits = (digits: string): number =>
  fieldsOfDigits(digits).reduce((sum, field, index) => sum + field * (MS_OF_FIELDS[index] ?? 0), 0);

/**
 * Returns the digits for a duration, or "" for zero. Leading fields that are zero are left out. If `hasMinutes` is
 * false, up to 99 seconds are not converted to minutes.
 */
export function digitsOfMs(ms = 0, { hasMinutes = true } = {}): string {
  const hundredths = Math.floor((ms % 1_000) / 10);
  const seconds = Math.floor(ms / 1_000);
  const fields =
    !hasMinutes && seconds < 100
      ? [seconds, hundredths]
      : [Math.floor(seconds / 3_600) % 24, Math.floor(seconds / 60) % 60, seconds % 60, hundredths];
  const first = fields.findIndex((field) => field !== 0);
  return first < 0
    ? ''
    : fields
        .slice(first)
        .map((field) => String(field).padStart(2, '0'))
        .join('');
}

/** Leading zeros are ignored. */
export function pressKey(digits: string, key: string, maxLength: number): string {
  const remaining = maxLength - digits.length;
  if (key === 'backspace') return digits.slice(0, -1);
  if (remaining < 1 || (digits === '' && /^0+$/.test(key))) return digits;
  return digits + key.slice(0, remaining);
}

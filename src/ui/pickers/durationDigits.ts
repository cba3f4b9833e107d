/** What the keypad of the duration picker types: the last digits of hhmmsscc. */

const MS_OF_FIELDS = [3_600_000, 60_000, 1_000, 10];

/** Hours, minutes, seconds and hundredths; each counts as it was typed, 99 minutes included. */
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
 * Leading fields that are zero are left out; a duration of zero has no digits. A form without minutes
 * counts seconds as far as its field reaches.
 */
export function digitsOfMs(ms = 0, hasMinutes = true): string {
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

/** The digits after a key of the keypad; a leading zero is never typed. */
export function pressKey(digits: string, key: string, maxLength: number): string {
  const room = maxLength - digits.length;
  if (key === 'backspace') return digits.slice(0, -1);
  if (room < 1 || (digits === '' && /^0+$/.test(key))) return digits;
  return digits + key.slice(0, room);
}

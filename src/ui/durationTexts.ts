const UNITS = ['h', 'm', 's', 'cs'];

/** Splits a duration into hours, minutes, seconds and hundredths. There can be more than 24 hours. */
export function getStartPoints(ms = 0): [h: number, m: number, s: number, cs: number] {
  const hundredths = Math.floor(ms / 10);
  return [
    Math.floor(hundredths / 360_000),
    Math.floor(hundredths / 6000) % 60,
    Math.floor(hundredths / 100) % 60,
    hundredths % 100,
  ];
}

/** Formats the parts that aren't zero, each followed by a space. */
const formatParts = (parts: readonly number[], from = 0, to = UNITS.length) =>
  parts
    .map((part, index) => (part && index >= from && index < to ? `${part} ${UNITS[index]} ` : ''))
    .join('');

/** Returns all parts of a duration, such as "12 s 34 cs ". */
export const getRightElementFadeInOut = (ms = 0): string => formatParts(getStartPoints(ms)) || '0 ms';

/** Returns the largest unit of a duration and the next smaller one, such as "1 h 30 m ". */
export function getRightElementDurationTime(ms = 0): string {
  const parts = getStartPoints(ms);
  const first = Math.min(parts.findIndex(Boolean), 2);
  return first < 0 ? '0 ms' : formatParts(parts, first, first + 2);
}

/** Returns hours, minutes, seconds and hundredths, such as "00:00:12:34". */
export const getTransitionDurationTime = (ms = 0): string =>
  getStartPoints(ms)
    .map((part) => String(part).padStart(2, '0'))
    .join(':');

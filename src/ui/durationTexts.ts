const UNITS = ['h', 'm', 's', 'cs'];

/** Hours, minutes, seconds and hundredths; hours go on beyond a day. */
export function getStartPoints(ms = 0): [h: number, m: number, s: number, cs: number] {
  const all = Math.floor(ms / 10);
  return [Math.floor(all / 360_000), Math.floor(all / 6000) % 60, Math.floor(all / 100) % 60, all % 100];
}

/** The parts that are not zero, each with a blank behind it. */
const write = (parts: readonly number[], from = 0, to = UNITS.length) =>
  parts
    .map((part, index) => (part && index >= from && index < to ? `${part} ${UNITS[index]} ` : ''))
    .join('');

/** Every part of a duration, such as "12 s 34 cs ". */
export const getRightElementFadeInOut = (ms = 0): string => write(getStartPoints(ms)) || '0 ms';

/** The largest part and the one below it, such as "1 h 30 m ". */
export function getRightElementDurationTime(ms = 0): string {
  const parts = getStartPoints(ms);
  const first = Math.min(parts.findIndex(Boolean), 2);
  return first < 0 ? '0 ms' : write(parts, first, first + 2);
}

/** As a clock counts: "00:00:12:34". */
export const getTransitionDurationTime = (ms = 0): string =>
  getStartPoints(ms)
    .map((part) => String(part).padStart(2, '0'))
    .join(':');

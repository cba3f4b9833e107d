import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';

/** Milliseconds by which a place's clocks are ahead of UTC at a moment. */
export type UtcOffset = (time: number) => number;

const HOUR = 3_600_000;
const DAY = 24 * HOUR;

const NAME = '(?:<[^>]+>|[A-Za-z]{3,})';
const HOURS = String.raw`([+-]?\d+(?::\d+)*)`;
const RULE = new RegExp(`^${NAME}${HOURS}(?:${NAME}${HOURS}?(?:,([^,]+),([^,]+))?)?$`);

/** "5:30" or "-3", counted west of Greenwich. */
function toOffset(text: string): number {
  const [hours = 0, minutes = 0, seconds = 0] = text.replace(/^[+-]/, '').split(':').map(Number);
  const size = hours * HOUR + minutes * 60_000 + seconds * 1000;
  return text.startsWith('-') ? size : -size;
}

/** The moment of "M3.5.0/3" in a year: on the last Sunday in March at three, by the clocks of until then. */
function findChange(date: string, year: number, offsetBefore: number): number {
  const [, month = 0, week = 0, weekday = 0, hour = 2] = (
    /^M(\d+)\.(\d)\.(\d)(?:\/(-?\d+))?$/.exec(date) ?? []
  ).map((part) => (part === undefined ? undefined : Number(part)));
  const first = Date.UTC(year, month - 1, 1);
  const toWeekday = (weekday - new Date(first).getUTCDay() + 7) % 7;
  let day = first + (toWeekday + (week - 1) * 7) * DAY;
  if (new Date(day).getUTCMonth() !== month - 1) day -= 7 * DAY;
  return day + hour * HOUR - offsetBefore;
}

/** Reads a place's rule for its clocks in POSIX form, such as "CET-1CEST,M3.5.0,M10.5.0/3"; "0" is plain UTC. */
export function readTimezone(rule: string): UtcOffset {
  const [, usual = '0', summer, start, end] = RULE.exec(rule) ?? [];
  const offset = toOffset(usual);
  if (!start || !end) return () => offset;
  const summerOffset = summer ? toOffset(summer) : offset + HOUR;
  return (time) => {
    const year = new Date(time + offset).getUTCFullYear();
    const begins = findChange(start, year, offset);
    const ends = findChange(end, year, summerOffset);
    const isSummer = begins < ends ? begins <= time && time < ends : begins <= time || time < ends;
    return isSummer ? summerOffset : offset;
  };
}

/** As the app tells it to devices. */
const UTC = 'GMT0';

/** The rule of the place where this machine stands: the last line of its file in the system's time zones. */
export function readMachineTimezone(): string {
  const { TZ = '/etc/localtime' } = process.env;
  // A system may lack old names: that in TZ, such as "US/Pacific", or Node's own, such as "Asia/Calcutta".
  // And some of its files hold no rule, such as "right/Europe/Berlin".
  for (const name of [TZ.replace(/^:/, ''), new Intl.DateTimeFormat().resolvedOptions().timeZone])
    try {
      const rule = readFileSync(resolve('/usr/share/zoneinfo', name), 'latin1').trimEnd().split('\n').at(-1)!;
      if (RULE.test(rule)) return rule === 'UTC0' ? UTC : rule;
    } catch {}
  return UTC;
}

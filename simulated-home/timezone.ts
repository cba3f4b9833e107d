import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';

/** Returns how far a time zone is ahead of UTC at a given time, in milliseconds. */
export type UtcOffset = (time: number) => number;

const HOUR = 3_600_000;
const DAY = 24 * HOUR;

const NAME = '(?:<[^>]+>|[A-Za-z]{3,})';
const HOURS = String.raw`([+-]?\d+(?::\d+)*)`;
const RULE = new RegExp(`^${NAME}${HOURS}(?:${NAME}${HOURS}?(?:,([^,]+),([^,]+))?)?$`);

/** Converts "5:30" or "-3" to milliseconds ahead of UTC. POSIX counts the time behind UTC, so the sign changes. */
function toOffset(text: string): number {
  const [hours = 0, minutes = 0, seconds = 0] = text.replace(/^[+-]/, '').split(':').map(Number);
  const size = hours * HOUR + minutes * 60_000 + seconds * 1000;
  return text.startsWith('-') ? size : -size;
}

/**
 * Returns the time of a clock change. "M3.5.0/3" is the last Sunday in March at 3:00, by the clock before the change.
 */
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

/** Parses a time zone in POSIX form, such as "CET-1CEST,M3.5.0,M10.5.0/3". "0" means UTC. */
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

/** The rule for UTC, as the app sends it to devices. */
const UTC = 'GMT0';

/** A time zone in both notations: devices need the POSIX rule, and the app needs the name as well. */
export interface HomeTimeZone {
  timezone: string;
  /** Such as "Europe/Berlin". */
  timeZoneName?: string;
}

/**
 * Returns this machine's time zone. The POSIX rule is the last line of the zone's file in the system's time zone data.
 * The fallback is UTC.
 */
export function readMachineTimeZone(): HomeTimeZone {
  const { TZ = '/etc/localtime' } = process.env;
  const { timeZone: timeZoneName } = new Intl.DateTimeFormat().resolvedOptions();
  // Tries the time zone in TZ or /etc/localtime, then the one that Node reports. Either can have an old name that the
  // system lacks, such as "US/Pacific" or "Asia/Calcutta". Some files contain no rule, such as "right/Europe/Berlin".
  for (const name of [TZ.replace(/^:/, ''), timeZoneName])
    try {
      const rule = readFileSync(resolve('/usr/share/zoneinfo', name), 'latin1').trimEnd().split('\n').at(-1)!;
      if (RULE.test(rule)) return { timezone: rule === 'UTC0' ? UTC : rule, timeZoneName };
    } catch {}
  return { timezone: UTC, timeZoneName };
}

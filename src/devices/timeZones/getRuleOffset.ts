import { MS_IN_A_MINUTE } from '#/core/time';

const NAME = '(?:<.+?>|[A-Za-z]*)';
/** The offsets are the hours behind UTC. After the second name come the begin and end of summer time. */
const RULE = new RegExp(`^${NAME}([-+:\\d]+)(?:${NAME}([-+:\\d]*),(.+),(.+))?$`);

/**
 * Returns how many minutes a clock that follows a POSIX rule is ahead of UTC, for example with "IST-5:30" or
 * "CET-1CEST,M3.5.0,M10.5.0/3". Like on devices, an invalid rule stands for UTC.
 */
export function getRuleOffset(rule: string, time: number): number {
  const [, usual = '0', summer, start, end] = RULE.exec(rule) ?? [];
  const offset = toMinutes(usual);
  if (!start || !end) return offset;
  const summerOffset = summer ? toMinutes(summer) : offset + 60;
  const year = new Date(time + offset * MS_IN_A_MINUTE).getUTCFullYear();
  const begins = findClockChange(start, year) - offset * MS_IN_A_MINUTE;
  const ends = findClockChange(end, year) - summerOffset * MS_IN_A_MINUTE;
  // South of the equator, summer time ends before it begins.
  const isSummer = begins < ends ? time >= begins && time < ends : time >= begins || time < ends;
  return isSummer ? summerOffset : offset;
}

function toMinutes(hoursBehindUtc: string): number {
  const [hours = 0, minutes = 0] = hoursBehindUtc.split(':').map(Number);
  return -60 * hours - Math.sign(hours) * minutes;
}

/** Returns the time that clocks show when they change. "M3.5.0/1" is the last Sunday in March at 01:00. */
function findClockChange(date: string, year: number): number {
  const [month = 0, week = 0, weekday = 0, hour = 2] = date.match(/-?\d+/g)?.map(Number) ?? [];
  // The last day on which the change can be. Week 5 stands for the last one of the month.
  const latest = new Date(week === 5 ? Date.UTC(year, month, 0) : Date.UTC(year, month - 1, 7 * week));
  return latest.setUTCHours(hour - 24 * ((latest.getUTCDay() - weekday + 7) % 7));
}

import type { UtcOffset } from '../timezone.ts';

export type Schedule =
  /** Runs a single time, `seconds` after it was stored. */
  | { kind: 'timer'; seconds: number }
  /**
   * Runs on these weekdays (Monday is 0) at this time, but not before `start`, which is in seconds since the epoch. A
   * `dayInterval` of 3 allows only every third day.
   */
  | { kind: 'weekly'; minute: number; hour: number; days: number[]; start: number; dayInterval: number };

/** A command of a script. */
export interface Step {
  word: string;
  numbers: number[];
}

export interface Script {
  schedule: Schedule | null;
  /** All commands in order, including the schedule, because loops refer to commands by their index. */
  steps: Step[];
}

const EVERY_DAY = [0, 1, 2, 3, 4, 5, 6];

const ARGUMENT_COUNTS: Record<string, number> = {
  s: 1,
  gbr: 2,
  p: 1,
  l: 1,
  '5ch': 7,
  w: 1,
  sp: 1,
  b: 1,
  rm: 2,
  fq: 1,
};

/** Parses a script such as "C 30 6 * * 0,1;s 1;gbr 127 500;". Throws if a device couldn't run it. */
export function parseScript(text: string): Script {
  const segments = text.split(';');
  if (segments.pop() !== '') throw new Error('The last command lacks its end');
  const schedule = parseSchedule(segments[0] ?? '');
  const steps = segments.map((segment, index) =>
    schedule && index === 0 ? { word: 'schedule', numbers: [] } : parseStep(segment),
  );
  return { schedule, steps };
}

function parseStep(segment: string): Step {
  const [word = '', ...rest] = segment.split(' ');
  const numbers = rest.map(wholeNumber);
  if (ARGUMENT_COUNTS[word] !== numbers.length) throw new Error(`Unknown command "${segment}"`);
  return { word, numbers };
}

function parseSchedule(line: string): Schedule | null {
  const [word, ...fields] = line.split(' ');
  if (word === 'R' && fields.length === 1) return { kind: 'timer', seconds: wholeNumber(fields[0]!) };
  if (word === 'C') return weekly(0, fields);
  if (word === 'Cd') return weekly(wholeNumber(fields[0] ?? ''), fields.slice(2));
  return null;
}

/**
 * Parses the fields of a weekly schedule: minute, hour, day of month, month (which is ignored) and weekdays. Without
 * weekdays, the schedule applies to every day.
 */
function weekly(start: number, fields: string[]): Schedule {
  const [minute = '', hour = '', dayOfMonth = '*', , days = '*'] = fields;
  const interval = /^\*(?:\/(\d+))?$/.exec(dayOfMonth);
  if (!interval) throw new Error(`Unknown day "${dayOfMonth}"`);
  return {
    kind: 'weekly',
    minute: wholeNumber(minute),
    hour: wholeNumber(hour),
    days: days === '*' ? EVERY_DAY : days.split(',').map(wholeNumber),
    start,
    dayInterval: Number(interval[1] ?? 1),
  };
}

function wholeNumber(text: string): number {
  if (!/^\d+$/.test(text)) throw new Error(`"${text}" is not a whole number`);
  return Number(text);
}

const DAY = 86_400_000;

/** Returns the first time after `now` at which a weekly schedule is due, or null if there is none. */
export function nextRun(
  schedule: Extract<Schedule, { kind: 'weekly' }>,
  now: number,
  utcOffset: UtcOffset,
): number | null {
  const { minute, hour, days, start, dayInterval } = schedule;
  const from = Math.max(now, start * 1000 - 1);
  /** Returns the days since the epoch in the device's local time. */
  const dayOf = (time: number) => Math.floor((time + utcOffset(time)) / DAY);
  const startDay = dayOf(start * 1000);
  // The combinations of weekday and interval repeat after 7 × `dayInterval` days, so a longer search is pointless.
  for (let day = dayOf(from); day <= dayOf(from) + 7 * dayInterval; day++) {
    const localTime = day * DAY + (hour * 60 + minute) * 60_000;
    // The offset is looked up twice, because the first one can be wrong if the clocks change around that time.
    const time = localTime - utcOffset(localTime - utcOffset(localTime));
    // The epoch started on a Thursday, which is weekday 3.
    if (time > from && days.includes((day + 3) % 7) && (day - startDay) % dayInterval === 0) return time;
  }
  return null;
}

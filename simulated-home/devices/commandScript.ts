import type { UtcOffset } from '../timezone.ts';

/** When a stored script runs. */
export type Schedule =
  /** Once, so many seconds after it was stored. */
  | { kind: 'timer'; seconds: number }
  /** On these weekdays (Monday is 0) at this time; from `start` (seconds since the epoch) on. */
  | { kind: 'weekly'; minute: number; hour: number; days: number[]; start: number; everyDays: number };

/** One segment of a script: a word and its numbers. */
export interface Step {
  word: string;
  numbers: number[];
}

export interface Script {
  schedule: Schedule | null;
  /** All segments in order, the schedule line included: a loop names its target by this index. */
  steps: Step[];
}

const EVERY_DAY = [0, 1, 2, 3, 4, 5, 6];

/** How many numbers follow each word. */
const WORDS: Record<string, number> = {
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

/** Reads "C 30 6 * * 0,1;s 1;gbr 127 500;" and its kind; throws when a device could not run it. */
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
  if (WORDS[word] !== numbers.length) throw new Error(`Unknown command "${segment}"`);
  return { word, numbers };
}

function parseSchedule(line: string): Schedule | null {
  const [word, ...fields] = line.split(' ');
  if (word === 'R' && fields.length === 1) return { kind: 'timer', seconds: wholeNumber(fields[0]!) };
  if (word === 'C') return weekly(0, fields);
  if (word === 'Cd') return weekly(wholeNumber(fields[0] ?? ''), fields.slice(2));
  return null;
}

/** Minute, hour, day of month, month, weekdays; the last may be missing, which means every day. */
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
    everyDays: Number(interval[1] ?? 1),
  };
}

function wholeNumber(text: string): number {
  if (!/^\d+$/.test(text)) throw new Error(`"${text}" is not a whole number`);
  return Number(text);
}

const DAY = 86_400_000;

/** The first moment after `now` at which a weekly schedule is due; null when it never is. */
export function nextRun(
  schedule: Extract<Schedule, { kind: 'weekly' }>,
  now: number,
  utcOffset: UtcOffset,
): number | null {
  const { minute, hour, days, start, everyDays } = schedule;
  const from = Math.max(now, start * 1000 - 1);
  /** Whole days since the epoch, by the device's own calendar. */
  const dayOf = (time: number) => Math.floor((time + utcOffset(time)) / DAY);
  const startDay = dayOf(start * 1000);
  // A week finds every weekday; an interval may need as many weeks as it has days.
  for (let day = dayOf(from); day <= dayOf(from) + 7 * everyDays; day++) {
    const onItsClock = day * DAY + (hour * 60 + minute) * 60_000;
    // Near a change of the clocks, the offset of one moment leads to the other's.
    const time = onItsClock - utcOffset(onItsClock - utcOffset(onItsClock));
    // The epoch began on a Thursday.
    if (time > from && days.includes((day + 3) % 7) && (day - startDay) % everyDays === 0) return time;
  }
  return null;
}

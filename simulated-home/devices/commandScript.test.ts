import { expect, it } from 'vitest';
import { readTimezone } from '../timezone.ts';
import { nextRun, parseScript, type Schedule } from './commandScript.ts';

// Devices store routines as scripts, which begin with a schedule. Its weekdays count from Monday, which is 0:
// "C 30 6 * * 0,1" is 6:30 on Mondays and Tuesdays, and "* * *" at the end is every day.
// "Cd 1798761600 0 30 6 */3 * *" is 6:30 on every third day after a start, which is given in seconds since 1970.

const MONDAY_TO_FRIDAY = '0,1,2,3,4';
const SUNDAY = '6';

const berlin = readTimezone('CET-1CEST,M3.5.0,M10.5.0/3');
const startOf = (time: string) => Date.parse(time) / 1000;

// 1 June 2026 is a Monday.
it.each([
  [
    'is today if the time is still to come',
    {
      schedule: `C 30 6 * * ${MONDAY_TO_FRIDAY}`,
      now: '2026-06-01T05:00+02:00',
      next: '2026-06-01T06:30+02:00',
    },
  ],
  [
    'is tomorrow once the minute has begun',
    {
      schedule: `C 30 6 * * ${MONDAY_TO_FRIDAY}`,
      now: '2026-06-01T06:30+02:00',
      next: '2026-06-02T06:30+02:00',
    },
  ],
  [
    'is on Monday if it only runs on workdays',
    {
      schedule: `C 30 6 * * ${MONDAY_TO_FRIDAY}`,
      now: '2026-06-05T07:00+02:00',
      next: '2026-06-08T06:30+02:00',
    },
  ],
  [
    'is a week later on a single weekday',
    { schedule: `C 0 22 * * ${SUNDAY}`, now: '2026-06-07T22:00+02:00', next: '2026-06-14T22:00+02:00' },
  ],
  [
    'is tomorrow if it runs every day',
    { schedule: 'C 0 22 * * *', now: '2026-06-06T23:00+02:00', next: '2026-06-07T22:00+02:00' },
  ],
  [
    'is not before its start',
    {
      schedule: `Cd ${startOf('2026-06-10T00:00+02:00')} 0 15 8 * * 0,2`,
      now: '2026-06-01T09:00+02:00',
      next: '2026-06-10T08:15+02:00',
    },
  ],
  [
    'is on every third day after its start',
    {
      schedule: `Cd ${startOf('2026-06-02T00:00+02:00')} 0 15 8 */3 * *`,
      now: '2026-06-02T09:00+02:00',
      next: '2026-06-05T08:15+02:00',
    },
  ],
  [
    'keeps its local time when the clocks change',
    { schedule: 'C 30 6 * * *', now: '2026-03-28T06:30+01:00', next: '2026-03-29T06:30+02:00' },
  ],
  [
    'is not lost in an hour that the clocks skip',
    { schedule: 'C 30 2 * * *', now: '2026-03-28T02:30+01:00', next: '2026-03-29T03:30+02:00' },
  ],
])('the next run of a schedule %s', (_when, { schedule, now, next }) => {
  expect(nextRun(parseWeekly(schedule), Date.parse(now), berlin)).toBe(Date.parse(next));
});

it('the next run is in UTC on a device that uses UTC', () => {
  const utc = () => 0;

  const next = nextRun(parseWeekly(`C 15 23 * * ${SUNDAY}`), Date.parse('2026-06-01T00:00Z'), utc);

  expect(next).toBe(Date.parse('2026-06-07T23:15Z'));
});

// "s 1" switches a lamp on, "gbr 127 500" dims it to half within 500 ms, and "R 600" waits for 600 seconds.
it.each([
  ['a command without its end', 's 1'],
  ['a missing argument', 's 1;gbr 127;'],
  ['an unknown command', 'fly 1;'],
  ['a negative number', 's -1;'],
  ['a countdown of 1.5 seconds', 'R 1.5;s 0;'],
  ['a time that is no number', 'C 30 x * * *;'],
])('a script with %s is refused', (_what, script) => {
  expect(() => parseScript(script)).toThrow();
});

const parseWeekly = (schedule: string) =>
  parseScript(`${schedule};`).schedule as Extract<Schedule, { kind: 'weekly' }>;

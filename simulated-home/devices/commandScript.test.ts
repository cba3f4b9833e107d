import { describe, expect, it } from 'vitest';
import { readTimezone } from '../timezone.ts';
import { nextRun, parseScript, type Schedule } from './commandScript.ts';

// Devices store routines as scripts, which begin with a schedule:
//
//     C 30 6 * * 0,1                  at 6:30 on Mondays (0) and Tuesdays (1)
//     C 30 6 * * *                    at 6:30 every day
//     Cd 1798761600 0 30 6 */3 * *    at 6:30 every third day, from a date on (in seconds since 1970, with a 0 after it)

const MONDAY_TO_FRIDAY = '0,1,2,3,4';
const MONDAY_AND_WEDNESDAY = '0,2';
const SUNDAY = '6';

const berlin = readTimezone('CET-1CEST,M3.5.0,M10.5.0/3');
/** Begins a schedule that only applies from this time on. */
const from = (time: string) => `Cd ${Date.parse(time) / 1000} 0`;

// 1 June 2026 is a Monday.
describe('the next run of a schedule', () => {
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
        now: '2026-06-05T07:00+02:00', // Friday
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
      'is not before the day from which it applies',
      {
        schedule: `${from('2026-06-10T00:00+02:00')} 15 8 * * ${MONDAY_AND_WEDNESDAY}`,
        now: '2026-06-01T09:00+02:00',
        next: '2026-06-10T08:15+02:00',
      },
    ],
    [
      'is three days later if it runs every third day',
      {
        schedule: `${from('2026-06-02T00:00+02:00')} 15 8 */3 * *`,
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
  ])('%s', (_when, { schedule, now, next }) => {
    expect(nextRun(parseWeekly(schedule), Date.parse(now), berlin)).toBe(Date.parse(next));
  });
});

it('a device that is set to UTC runs a schedule for 23:15 at 23:15 UTC', () => {
  const utc = () => 0;

  const next = nextRun(parseWeekly(`C 15 23 * * ${SUNDAY}`), Date.parse('2026-06-01T00:00Z'), utc);

  expect(next).toBe(Date.parse('2026-06-07T23:15Z'));
});

// "R 600;s 1;gbr 127 500;" is a valid script. After a countdown of 600 seconds, it switches a lamp on (s), and dims it to half
// within 500 ms (gbr).
describe('a script is refused if it has', () => {
  it.each([
    ['a command without its end', { script: 's 1', error: 'The last command lacks its end' }],
    ['a missing argument', { script: 's 1;gbr 127;', error: 'Unknown command "gbr 127"' }],
    ['an unknown command', { script: 'fly 1;', error: 'Unknown command "fly 1"' }],
    ['a negative number', { script: 's -1;', error: '"-1" is not a whole number' }],
    ['a countdown of 1.5 seconds', { script: 'R 1.5;s 0;', error: '"1.5" is not a whole number' }],
    ['a time that is no number', { script: 'C 30 x * * *;', error: '"x" is not a whole number' }],
  ])('%s', (_what, { script, error }) => {
    expect(() => parseScript(script)).toThrow(error);
  });
});

const parseWeekly = (schedule: string) =>
  parseScript(`${schedule};`).schedule as Extract<Schedule, { kind: 'weekly' }>;

import { expect, it } from 'vitest';
import { readTimezone } from '../timezone.ts';
import { nextRun, parseScript, type Schedule } from './commandScript.ts';

// Devices store routines as scripts, which begin with a schedule:
//
//     C 30 6 * * 0,1                  at 6:30 on Mondays (0) and Tuesdays (1)
//     C 30 6 * * *                    at 6:30 every day
//     Cd 1798761600 0 30 6 */3 * *    at 6:30 every third day, from a date on (in seconds since 1970, then a 0)

const berlin = readTimezone('CET-1CEST,M3.5.0,M10.5.0/3');

// 1 June 2026 is a Monday. On 29 March, clocks in Berlin skip the hour from 2:00 to 3:00.
it.each([
  [
    'today if its time is still to come',
    { schedule: 'C 30 6 * * 0,1,2,3,4', now: '1 June 2026 05:00 +0200', next: '1 June 2026 06:30 +0200' },
  ],
  [
    'tomorrow once its minute has begun',
    { schedule: 'C 30 6 * * 0,1,2,3,4', now: '1 June 2026 06:30 +0200', next: '2 June 2026 06:30 +0200' },
  ],
  [
    'on Monday if it runs from Monday to Friday',
    { schedule: 'C 30 6 * * 0,1,2,3,4', now: '5 June 2026 07:00 +0200', next: '8 June 2026 06:30 +0200' },
  ],
  [
    'a week later if it runs on Sundays',
    { schedule: 'C 0 22 * * 6', now: '7 June 2026 22:00 +0200', next: '14 June 2026 22:00 +0200' },
  ],
  [
    'on Sunday as well if it runs every day',
    { schedule: 'C 0 22 * * *', now: '6 June 2026 23:00 +0200', next: '7 June 2026 22:00 +0200' },
  ],
  [
    'not before its first day, here 10 June',
    {
      schedule: 'Cd 1781042400 0 15 8 * * 0,2',
      now: '1 June 2026 09:00 +0200',
      next: '10 June 2026 08:15 +0200',
    },
  ],
  [
    'three days later if it runs every third day, here from 2 June on',
    {
      schedule: 'Cd 1780351200 0 15 8 */3 * *',
      now: '2 June 2026 09:00 +0200',
      next: '5 June 2026 08:15 +0200',
    },
  ],
  [
    'at the same time of day after the clocks have changed',
    { schedule: 'C 30 6 * * *', now: '28 March 2026 06:30 +0100', next: '29 March 2026 06:30 +0200' },
  ],
  [
    'an hour later if the clocks skip its time',
    { schedule: 'C 30 2 * * *', now: '28 March 2026 02:30 +0100', next: '29 March 2026 03:30 +0200' },
  ],
])('a schedule runs next %s', (_when, { schedule, now, next }) => {
  expect(nextRun(parse(schedule), Date.parse(now), berlin)).toBe(Date.parse(next));
});

it('a device that is set to UTC runs a schedule for 23:15 at 23:15 UTC', () => {
  const utc = () => 0;

  const next = nextRun(parse('C 15 23 * * 6'), Date.parse('2026-06-01T00:00Z'), utc);

  expect(next).toBe(Date.parse('2026-06-07T23:15Z')); // a Sunday
});

// "R 600;s 1;gbr 127 500;" is a valid script. After 600 seconds, it switches a lamp on (s), and dims it to half (gbr).
it.each([
  { script: 's 1', error: 'The last command lacks its end' },
  { script: 's 1;gbr 127;', error: 'Unknown command "gbr 127"' }, // lacks its second number
  { script: 'fly 1;', error: 'Unknown command "fly 1"' },
  { script: 's -1;', error: '"-1" is not a whole number' },
  { script: 'R 1.5;s 0;', error: '"1.5" is not a whole number' },
  { script: 'C 30 x * * *;', error: '"x" is not a whole number' },
])('the script "$script" is refused', ({ script, error }) => {
  expect(() => parseScript(script)).toThrow(error);
});

function parse(schedule: string) {
  return parseScript(`${schedule};`).schedule as Extract<Schedule, { kind: 'weekly' }>;
}

import { describe, expect, it } from 'vitest';
import { readTimezone } from '../timezone.ts';
import { nextRun, parseScript, type Schedule } from './commandScript.ts';

// Devices store routines as scripts, which begin with a schedule:
//
//     C 30 6 * * 0,1                  at 6:30 on Mondays (0) and Tuesdays (1)
//     C 30 6 * * *                    at 6:30 every day
//     Cd 1798761600 0 30 6 */3 * *    at 6:30 every third day, from a date on (in seconds since 1970, then a 0)

const berlin = readTimezone('CET-1CEST,M3.5.0,M10.5.0/3');

/** Expects the next run of a schedule at this time. All times are in Berlin, in the summer of 2026. */
function expectNextRun({ schedule, now, next }: { schedule: string; now: string; next: string }) {
  expect(nextRun(parse(schedule), inBerlin(now), berlin)).toBe(inBerlin(next));
}

describe('a schedule for 6:30 from Monday to Friday', () => {
  it.each([
    { now: 'Mon 1 June 05:00', next: 'Mon 1 June 06:30' },
    { now: 'Mon 1 June 06:30', next: 'Tue 2 June 06:30' },
    { now: 'Fri 5 June 07:00', next: 'Mon 8 June 06:30' },
  ])('next runs at $next if it is $now', ({ now, next }) => {
    expectNextRun({ schedule: 'C 30 6 * * 0,1,2,3,4', now, next });
  });
});

it('a schedule for Sundays runs again a week later', () => {
  expectNextRun({ schedule: 'C 0 22 * * 6', now: 'Sun 7 June 22:00', next: 'Sun 14 June 22:00' });
});

it('a schedule for every day also runs on Sundays', () => {
  expectNextRun({ schedule: 'C 0 22 * * *', now: 'Sat 6 June 23:00', next: 'Sun 7 June 22:00' });
});

it('a schedule doesn’t run before its first day', () => {
  const firstDay = inBerlin('Wed 10 June 00:00') / 1000;
  const schedule = `Cd ${firstDay} 0 15 8 * * 0,2`; // at 8:15 on Mondays and Wednesdays

  expectNextRun({ schedule, now: 'Mon 1 June 09:00', next: 'Wed 10 June 08:15' });
});

it('a schedule for every third day runs again three days later', () => {
  const firstDay = inBerlin('Tue 2 June 00:00') / 1000;
  const schedule = `Cd ${firstDay} 0 15 8 */3 * *`;

  expectNextRun({ schedule, now: 'Tue 2 June 09:00', next: 'Fri 5 June 08:15' });
});

// On 29 March, clocks in Berlin skip the hour from 2:00 to 3:00.
it.each([
  { schedule: 'C 30 6 * * *', now: '2026-03-28T06:30+01:00', next: '2026-03-29T06:30+02:00' },
  { schedule: 'C 30 2 * * *', now: '2026-03-28T02:30+01:00', next: '2026-03-29T03:30+02:00' },
])('when the clocks change, "$schedule" runs at $next', ({ schedule, now, next }) => {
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

/** Returns a time in the summer of 2026, in milliseconds since 1970. */
function inBerlin(time: string) {
  return Date.parse(`${time} 2026 GMT+0200`);
}

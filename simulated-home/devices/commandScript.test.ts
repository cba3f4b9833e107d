import { expect, it } from 'vitest';
import { readTimezone } from '../timezone.ts';
import { nextRun, parseScript, type Schedule } from './commandScript.ts';

// Devices store routines as scripts, which begin with a schedule:
//
//     C 30 6 * * 0,1                  at 6:30 on Mondays (0) and Tuesdays (1)
//     C 30 6 * * *                    at 6:30 every day
//     Cd 1798761600 0 30 6 */3 * *    at 6:30 every third day, from a date on (in seconds since 1970, then a 0)

const berlin = readTimezone('CET-1CEST,M3.5.0,M10.5.0/3');

/** Returns a time in the summer of 2026. */
const inBerlin = (time: string) => new Date(`${time} 2026 +0200`);

// The first days of schedules, in seconds since 1970.
const JUNE_2 = inBerlin('Tue 2 June 00:00').getTime() / 1000;
const JUNE_10 = inBerlin('Wed 10 June 00:00').getTime() / 1000;

it.each([
  [
    'runs today if its time is still to come',
    { schedule: 'C 30 6 * * 0,1,2,3,4', now: 'Mon 1 June 05:00', next: 'Mon 1 June 06:30' },
  ],
  [
    'runs again tomorrow once its minute has begun',
    { schedule: 'C 30 6 * * 0,1,2,3,4', now: 'Mon 1 June 06:30', next: 'Tue 2 June 06:30' },
  ],
  [
    'from Monday to Friday doesn’t run at the weekend',
    { schedule: 'C 30 6 * * 0,1,2,3,4', now: 'Fri 5 June 07:00', next: 'Mon 8 June 06:30' },
  ],
  [
    'for Sundays runs again a week later',
    { schedule: 'C 0 22 * * 6', now: 'Sun 7 June 22:00', next: 'Sun 14 June 22:00' },
  ],
  [
    'for every day also runs on Sundays',
    { schedule: 'C 0 22 * * *', now: 'Sat 6 June 23:00', next: 'Sun 7 June 22:00' },
  ],
  [
    'doesn’t run before its first day, here 10 June',
    { schedule: `Cd ${JUNE_10} 0 15 8 * * 0,2`, now: 'Mon 1 June 09:00', next: 'Wed 10 June 08:15' },
  ],
  [
    'for every third day, here from 2 June on, runs again three days later',
    { schedule: `Cd ${JUNE_2} 0 15 8 */3 * *`, now: 'Tue 2 June 09:00', next: 'Fri 5 June 08:15' },
  ],
])('a schedule %s', (_when, { schedule, now, next }) => {
  expect(getNextRun(schedule, inBerlin(now))).toEqual(inBerlin(next));
});

// On 29 March, clocks in Berlin skip the hour from 2:00 to 3:00.
it.each([
  [
    'at the same time of day',
    { schedule: 'C 30 6 * * *', now: 'Sat 28 March 2026 06:30 +0100', next: 'Sun 29 March 2026 06:30 +0200' },
  ],
  [
    'an hour later if the clocks skip its time',
    { schedule: 'C 30 2 * * *', now: 'Sat 28 March 2026 02:30 +0100', next: 'Sun 29 March 2026 03:30 +0200' },
  ],
])('when the clocks change, a schedule runs %s', (_when, { schedule, now, next }) => {
  expect(getNextRun(schedule, new Date(now))).toEqual(new Date(next));
});

it('a device that is set to UTC runs a schedule for 23:15 at 23:15 UTC', () => {
  const utc = () => 0;

  const next = getNextRun('C 15 23 * * 6', new Date('Mon 1 June 2026 00:00 UTC'), utc);

  expect(next).toEqual(new Date('Sun 7 June 2026 23:15 UTC'));
});

// "R 600;s 1;gbr 127 500;" is a valid script. After 600 seconds, it switches a lamp on (s), and dims it to half (gbr).
it.each([
  { script: 's 1', error: 'The last command lacks its end' },
  { script: 's 1;gbr 127;', error: 'Unknown command "gbr 127"' }, // lacks its second number
  { script: 'fly 1;', error: 'Unknown command "fly 1"' },
  { script: 's -1;', error: '"-1" is not a whole number' },
  { script: 'R 1.5;s 0;', error: '"1.5" is not a whole number' },
  { script: 'C 30 x * * *;', error: '"x" is not a whole number' },
])('the script $script is refused', ({ script, error }) => {
  expect(() => parseScript(script)).toThrow(error);
});

function getNextRun(schedule: string, now: Date, utcOffset = berlin) {
  const weekly = parseScript(`${schedule};`).schedule as Extract<Schedule, { kind: 'weekly' }>;
  return new Date(nextRun(weekly, now.getTime(), utcOffset)!);
}

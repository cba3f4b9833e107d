import { describe, expect, it } from 'vitest';
import { routineLine } from './scheduleLine';

// A schedule line defines when a device runs a routine or timer. "C 30 6 * * 0" means 06:30 on Mondays. In the
// lines, days count from 0 (Monday) to 6. In the app, they count from 1 to 7. Whether the device's clock is in UTC or in
// local time only changes the weekly routines for every day, which are in `convertSchedule.test.ts`.

const MONDAY = 1;
const WEDNESDAY = 3;
const SUNDAY = 7;
const EVERY_DAY = [1, 2, 3, 4, 5, 6, 7];

describe('a weekly routine', () => {
  const routine = { type: 'FIXED_TIME', hour: 6, minute: 5 };

  it('has its time and its days', () => {
    expect(routineLine({ ...routine, dayOfWeek: [MONDAY, SUNDAY] }, 'local')).toBe('C 5 6 * * 0,6');
  });

  it('keeps the order of its days', () => {
    expect(routineLine({ ...routine, dayOfWeek: [WEDNESDAY, MONDAY] }, 'utc')).toBe('C 5 6 * * 2,0');
  });
});

// "clockLag" says how many minutes the clock is behind the home's time. It is negative for a clock that is ahead.
it.each([
  ['is behind', { day: MONDAY, hour: 2, minute: 0, clockLag: 120, line: 'C 0 0 * * 0' }],
  [
    'is behind, and still shows the day before',
    { day: MONDAY, hour: 1, minute: 59, clockLag: 120, line: 'C 59 23 * * 6' },
  ],
  [
    'is behind by hours and minutes',
    { day: MONDAY, hour: 5, minute: 15, clockLag: 330, line: 'C 45 23 * * 6' },
  ],
  ['is ahead', { day: MONDAY, hour: 8, minute: 0, clockLag: -300, line: 'C 0 13 * * 0' }],
  [
    'is ahead, and already shows the next day',
    { day: SUNDAY, hour: 20, minute: 0, clockLag: -300, line: 'C 0 1 * * 0' },
  ],
  [
    'is ahead by hours and minutes',
    { day: MONDAY, hour: 20, minute: 45, clockLag: -210, line: 'C 15 0 * * 1' },
  ],
])('a routine is sent in the time of its device’s clock if that %s', (_, { day, line, ...time }) => {
  expect(routineLine({ type: 'FIXED_TIME', dayOfWeek: [day], ...time }, 'utc')).toBe(line);
});

// The date is followed by the second, minute, hour, day of the month, month and weekday.
describe('a routine that begins on a date', () => {
  const routine = {
    type: 'START_TIME',
    startDate: 1_700_000_000_600, // is rounded to whole seconds
    hour: 1,
    minute: 5,
    dayOfWeek: [],
  };
  const everyThirdDay = { ...routine, dayValueWithInterval: '*/3' };

  it.each([
    ['has no weekday if it runs once', { routine, line: 'Cd 1700000001 0 5 1 * *' }],
    [
      'lists all weekdays if it runs every day',
      { routine: { ...routine, dayOfWeek: EVERY_DAY }, line: 'Cd 1700000001 0 5 1 * * 0,1,2,3,4,5,6' },
    ],
    [
      'has an interval if it runs every third day',
      { routine: everyThirdDay, line: 'Cd 1700000001 0 5 1 */3 * *' },
    ],
    [
      'can run every third day if it is a Monday',
      { routine: { ...everyThirdDay, dayOfWeek: [MONDAY] }, line: 'Cd 1700000001 0 5 1 */3 * 0' },
    ],
  ])('%s', (_, { routine, line }) => {
    expect(routineLine(routine, 'local')).toBe(line);
  });

  it('is sent as Sunday 23:05 for Monday 01:05 if the device’s clock is two hours behind', () => {
    const time = { ...routine, dayOfWeek: [MONDAY], clockLag: 120 };
    expect(routineLine(time, 'utc')).toBe('Cd 1700000001 0 5 23 * * 6');
  });
});

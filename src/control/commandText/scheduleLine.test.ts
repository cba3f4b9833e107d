import { describe, expect, it } from 'vitest';
import { routineLine } from './scheduleLine';

// A schedule line defines when a device runs a routine or timer. "C 30 6 * * 0" means 06:30 on Mondays: the minute comes
// first, and the day last. In the lines, days count from 0 (Monday) to 6. In the app, they count from 1 to 7.

const MONDAY = 1;
const WEDNESDAY = 3;
const SUNDAY = 7;
const EVERY_DAY = [1, 2, 3, 4, 5, 6, 7];

describe('a weekly routine', () => {
  const routine = { type: 'FIXED_TIME', hour: 6, minute: 5 };

  it('has its time and its days, in the order of the app', () => {
    expect(routineLine({ ...routine, dayOfWeek: [WEDNESDAY, MONDAY, SUNDAY] }, 'local')).toBe(
      'C 5 6 * * 2,0,6',
    );
  });

  it('for every day has a star if the device’s clock is in local time', () => {
    expect(routineLine({ ...routine, dayOfWeek: EVERY_DAY }, 'local')).toBe('C 5 6 * * *');
  });

  it('for every day lists the days if the device’s clock is in UTC', () => {
    expect(routineLine({ ...routine, dayOfWeek: EVERY_DAY }, 'utc')).toBe('C 5 6 * * 0,1,2,3,4,5,6');
  });
});

// `clockLag` says how many minutes the device's clock is behind the home's time.
describe('a routine is sent in the time of the device’s clock, which shows', () => {
  const TWO_HOURS_BEHIND = 120;
  const FIVE_AND_A_HALF_HOURS_BEHIND = 330;
  const FIVE_HOURS_AHEAD = -300;
  const THREE_AND_A_HALF_HOURS_AHEAD = -210;

  it.each([
    ['an earlier hour', { day: MONDAY, hour: 2, minute: 0, clockLag: TWO_HOURS_BEHIND, line: 'C 0 0 * * 0' }],
    [
      'the day before',
      { day: MONDAY, hour: 1, minute: 59, clockLag: TWO_HOURS_BEHIND, line: 'C 59 23 * * 6' },
    ],
    [
      'the day before, and another minute',
      { day: MONDAY, hour: 5, minute: 15, clockLag: FIVE_AND_A_HALF_HOURS_BEHIND, line: 'C 45 23 * * 6' },
    ],
    ['a later hour', { day: MONDAY, hour: 8, minute: 0, clockLag: FIVE_HOURS_AHEAD, line: 'C 0 13 * * 0' }],
    ['the next day', { day: SUNDAY, hour: 20, minute: 0, clockLag: FIVE_HOURS_AHEAD, line: 'C 0 1 * * 0' }],
    [
      'the next day, and another minute',
      { day: MONDAY, hour: 20, minute: 45, clockLag: THREE_AND_A_HALF_HOURS_AHEAD, line: 'C 15 0 * * 1' },
    ],
  ])('%s', (_, { day, line, ...time }) => {
    expect(routineLine({ type: 'FIXED_TIME', dayOfWeek: [day], ...time }, 'utc')).toBe(line);
  });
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

  it.each([
    ['has no weekday if it runs once', { change: {}, line: 'Cd 1700000001 0 5 1 * *' }],
    [
      'lists all weekdays if it runs every day',
      { change: { dayOfWeek: EVERY_DAY }, line: 'Cd 1700000001 0 5 1 * * 0,1,2,3,4,5,6' },
    ],
    [
      'has an interval if it runs every third day',
      { change: { dayValueWithInterval: '*/3' }, line: 'Cd 1700000001 0 5 1 */3 * *' },
    ],
    [
      'can run every third day if it is a Monday',
      {
        change: { dayValueWithInterval: '*/3', dayOfWeek: [MONDAY] },
        line: 'Cd 1700000001 0 5 1 */3 * 0',
      },
    ],
  ])('%s', (_, { change, line }) => {
    expect(routineLine({ ...routine, ...change }, 'local')).toBe(line);
  });

  it('is sent as Sunday 23:05 for Monday 01:05 if the device’s clock is two hours behind', () => {
    const time = { ...routine, dayOfWeek: [MONDAY], clockLag: 120 }; // in minutes
    expect(routineLine(time, 'utc')).toBe('Cd 1700000001 0 5 23 * * 6');
  });
});

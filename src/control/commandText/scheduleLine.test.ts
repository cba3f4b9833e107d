import { describe, expect, it } from 'vitest';
import { localTimeLine, timerLine, utcLine } from './scheduleLine';

// A schedule line defines when a device runs a routine or timer. "C 30 6 * * 0,4" means 06:30 on Mondays (0) and
// Fridays (4). The app itself counts the days from 1:
const [MONDAY, TUESDAY, WEDNESDAY, FRIDAY, SUNDAY] = [1, 2, 3, 5, 7];
const EVERY_DAY = [1, 2, 3, 4, 5, 6, 7];

it('a timer counts down in seconds', () => {
  const FIVE_MINUTES = 300_000;
  expect(timerLine({ duration: FIVE_MINUTES })).toBe('R 300');
});

describe('for a device that keeps local time, the line has', () => {
  const routine = { type: 'FIXED_TIME', hour: 6, minute: 30 };

  it('the time and the days of the routine', () => {
    expect(localTimeLine({ ...routine, dayOfWeek: [MONDAY, FRIDAY] })).toBe('C 30 6 * * 0,4');
  });

  it('a star for every day', () => {
    expect(localTimeLine({ ...routine, dayOfWeek: EVERY_DAY })).toBe('C 30 6 * * *');
  });
});

describe('for a device that keeps UTC,', () => {
  const HOUR = 60; // offsets are in minutes

  it.each([
    [
      'Monday 02:00 in UTC+2 is Monday 00:00',
      { utcOffset: 2 * HOUR, dayOfWeek: [MONDAY], hour: 2, minute: 0, line: 'C 0 0 * * 0' },
    ],
    [
      'Wednesday and Monday 01:59 in UTC+2 are Tuesday and Sunday 23:59',
      { utcOffset: 2 * HOUR, dayOfWeek: [WEDNESDAY, MONDAY], hour: 1, minute: 59, line: 'C 59 23 * * 1,6' },
    ],
    [
      'Monday 05:15 in UTC+5:30 is Sunday 23:45',
      { utcOffset: 5.5 * HOUR, dayOfWeek: [MONDAY], hour: 5, minute: 15, line: 'C 45 23 * * 6' },
    ],
    [
      'Monday 08:00 in UTC-5 is Monday 13:00',
      { utcOffset: -5 * HOUR, dayOfWeek: [MONDAY], hour: 8, minute: 0, line: 'C 0 13 * * 0' },
    ],
    [
      'Sunday 20:00 in UTC-5 is Monday 01:00',
      { utcOffset: -5 * HOUR, dayOfWeek: [SUNDAY], hour: 20, minute: 0, line: 'C 0 1 * * 0' },
    ],
    [
      'Monday 20:45 in UTC-3:30 is Tuesday 00:15',
      { utcOffset: -3.5 * HOUR, dayOfWeek: [MONDAY], hour: 20, minute: 45, line: 'C 15 0 * * 1' },
    ],
    [
      'every day is listed, without a star',
      { utcOffset: 0, dayOfWeek: EVERY_DAY, hour: 2, minute: 0, line: 'C 0 2 * * 0,1,2,3,4,5,6' },
    ],
  ])('%s', (_, { utcOffset, line, ...time }) => {
    expect(utcLine({ type: 'FIXED_TIME', ...time }, utcOffset)).toBe(line);
  });
});

// "Cd 1700000001 0 5 1 * * 0" begins on a date, which is in seconds. The other fields are second, minute, hour, day of the
// month, month and weekday. A routine that runs only once has no weekday.
describe('a routine that begins on a date', () => {
  const routine = {
    type: 'START_TIME',
    startDate: 1_700_000_000_600, // is rounded to whole seconds
    hour: 1,
    minute: 5,
    dayOfWeek: [],
  };

  it.each([
    ['once', {}, 'Cd 1700000001 0 5 1 * *'],
    ['every day', { dayOfWeek: EVERY_DAY }, 'Cd 1700000001 0 5 1 * * 0,1,2,3,4,5,6'],
    ['every third day', { dayValueWithInterval: '*/3' }, 'Cd 1700000001 0 5 1 */3 * *'],
    [
      'every third day if it is a Tuesday',
      { dayValueWithInterval: '*/3', dayOfWeek: [TUESDAY] },
      'Cd 1700000001 0 5 1 */3 * 1',
    ],
  ])('runs %s', (_, repetition, line) => {
    expect(localTimeLine({ ...routine, ...repetition })).toBe(line);
  });

  it('is converted to UTC, too', () => {
    const twoHoursAhead = 120;
    const mondayAt1_05 = { ...routine, dayOfWeek: [MONDAY] };
    const sundayAt23_05 = 'Cd 1700000001 0 5 23 * * 6'; // the date is a moment, so it is the same in UTC
    expect(utcLine(mondayAt1_05, twoHoursAhead)).toBe(sundayAt23_05);
  });
});

it('a routine of an unknown type has no line', () => {
  const routine = { type: 'FROM_A_NEWER_APP', dayOfWeek: [MONDAY], hour: 6, minute: 30 };
  expect(localTimeLine(routine)).toBeUndefined();
  expect(utcLine(routine, 0)).toBeUndefined();
});

import { describe, expect, it } from 'vitest';
import { localTimeLine, timerLine, utcLine } from './scheduleLine';

// "C 30 6 * * 0,4" means 06:30 on Mondays (0) and Fridays (4). In the app, Monday is day 1.

it('a timer counts down in seconds', () => {
  expect(timerLine({ duration: 300_000 })).toBe('R 300');
});

it('a device that keeps local time gets a routine’s own time and days', () => {
  const routine = { type: 'FIXED_TIME', hour: 6, minute: 30 };
  expect(localTimeLine({ ...routine, dayOfWeek: [1, 5] })).toBe('C 30 6 * * 0,4');
  expect(localTimeLine({ ...routine, dayOfWeek: [1, 2, 3, 4, 5, 6, 7] })).toBe('C 30 6 * * *');
});

describe('a device that keeps UTC', () => {
  const HOUR = 60;

  it.each([
    [
      'the previous day for early mornings east of UTC',
      { utcOffset: 2 * HOUR, dayOfWeek: [3, 1], hour: 1, minute: 59, line: 'C 59 23 * * 1,6' },
    ],
    [
      'the same day for 02:00 two hours east of UTC, which is midnight',
      { utcOffset: 2 * HOUR, dayOfWeek: [1], hour: 2, minute: 0, line: 'C 0 0 * * 0' },
    ],
    [
      'the previous day in India, which is five and a half hours ahead',
      { utcOffset: 5.5 * HOUR, dayOfWeek: [1], hour: 5, minute: 15, line: 'C 45 23 * * 6' },
    ],
    [
      'the same day for mornings west of UTC',
      { utcOffset: -5 * HOUR, dayOfWeek: [1], hour: 8, minute: 0, line: 'C 0 13 * * 0' },
    ],
    [
      'the next day for evenings west of UTC',
      { utcOffset: -5 * HOUR, dayOfWeek: [7], hour: 20, minute: 0, line: 'C 0 1 * * 0' },
    ],
    [
      'the next day in Newfoundland, which is three and a half hours behind',
      { utcOffset: -3.5 * HOUR, dayOfWeek: [1], hour: 20, minute: 45, line: 'C 15 0 * * 1' },
    ],
    [
      'each day of a daily routine',
      { utcOffset: 0, dayOfWeek: [1, 2, 3, 4, 5, 6, 7], hour: 2, minute: 0, line: 'C 0 2 * * 0,1,2,3,4,5,6' },
    ],
  ])('gets %s', (_, { utcOffset, line, ...time }) => {
    expect(utcLine({ type: 'FIXED_TIME', ...time }, utcOffset)).toBe(line);
  });
});

describe('a routine that begins on a date', () => {
  const routine = {
    type: 'START_TIME',
    startDate: 1_700_000_000_600, // devices get the nearest second, 1700000001
    hour: 1,
    minute: 5,
    dayOfWeek: [],
  };

  it.each([
    ['once', {}, 'Cd 1700000001 0 5 1 * *'],
    ['every day', { dayOfWeek: [1, 2, 3, 4, 5, 6, 7] }, 'Cd 1700000001 0 5 1 * * 0,1,2,3,4,5,6'],
    ['every third day', { dayValueWithInterval: '*/3' }, 'Cd 1700000001 0 5 1 */3 * *'],
    [
      'every third day if it is a Tuesday',
      { dayValueWithInterval: '*/3', dayOfWeek: [2] },
      'Cd 1700000001 0 5 1 */3 * 1',
    ],
  ])('runs %s', (_, repetition, line) => {
    expect(localTimeLine({ ...routine, ...repetition })).toBe(line);
  });

  it('is converted to UTC, too', () => {
    expect(utcLine({ ...routine, dayOfWeek: [1] }, 120)).toBe('Cd 1700000001 0 5 23 * * 6');
  });
});

it('a routine of an unknown type has no schedule', () => {
  const routine = { type: 'ELSE', dayOfWeek: [1], hour: 6, minute: 30 };
  expect(localTimeLine(routine)).toBeUndefined();
  expect(utcLine(routine, 0)).toBeUndefined();
});

import { expect, it } from 'vitest';
import { localTimeLine, utcLine } from './scheduleLine';

// A routine can begin on a date. In its schedule line, the date is followed by the second, minute, hour, day of the
// month, month and weekday. Weekdays count from 0 (Monday) to 6 in the line, and from 1 to 7 in the app.

const routine = {
  type: 'START_TIME',
  startDate: 1_700_000_000_600, // is rounded to whole seconds
  hour: 1,
  minute: 5,
  dayOfWeek: [],
};

it('a routine that runs once has no weekday', () => {
  expect(localTimeLine(routine)).toBe('Cd 1700000001 0 5 1 * *');
});

it('a routine for every day lists all weekdays', () => {
  const everyDay = { ...routine, dayOfWeek: [1, 2, 3, 4, 5, 6, 7] };
  expect(localTimeLine(everyDay)).toBe('Cd 1700000001 0 5 1 * * 0,1,2,3,4,5,6');
});

const everyThirdDay = { ...routine, dayValueWithInterval: '*/3' };

it('a routine for every third day has an interval', () => {
  expect(localTimeLine(everyThirdDay)).toBe('Cd 1700000001 0 5 1 */3 * *');
});

it('a routine can run every third day if it is a Monday', () => {
  const onMondays = { ...everyThirdDay, dayOfWeek: [1] };
  expect(localTimeLine(onMondays)).toBe('Cd 1700000001 0 5 1 */3 * 0');
});

it('Monday 01:05 in a home two hours ahead of UTC is sent as Sunday 23:05', () => {
  const twoHours = 120;
  const onMondays = { ...routine, dayOfWeek: [1] };
  expect(utcLine(onMondays, twoHours)).toBe('Cd 1700000001 0 5 23 * * 6');
});

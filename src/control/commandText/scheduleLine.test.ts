import { describe, expect, it } from 'vitest';
import { type RoutineTime, routineLine } from './scheduleLine';

// A schedule line defines when a device runs a routine or timer. "C 30 6 * * 0" means 06:30 on Mondays: the minute comes
// first, and the day last. In the lines, days count from 0 (Monday) to 6. In the app, they count from 1 to 7.
//
// `'local'` and `'utc'` are the kinds of clocks that devices have. The kind only changes how a weekly routine lists all seven
// days. The time depends on `clockLag`: how many minutes the device's clock is behind the home's time, or ahead if negative.

const MONDAY = 1;
const WEDNESDAY = 3;
const SUNDAY = 7;

it('a weekly routine has its time and its days, in the order of the app', () => {
  const routine = { type: 'FIXED_TIME', hour: 6, minute: 5, dayOfWeek: [WEDNESDAY, MONDAY, SUNDAY] };
  expect(routineLine(routine, 'local')).toBe('C 5 6 * * 2,0,6');
});

describe('a routine is sent with the time that the device’s clock shows:', () => {
  it.each([
    ['Mon 02:00 as Mon 00:00', { day: MONDAY, hour: 2, minute: 0, clockLag: 120, line: 'C 0 0 * * 0' }],
    ['Mon 01:59 as Sun 23:59', { day: MONDAY, hour: 1, minute: 59, clockLag: 120, line: 'C 59 23 * * 6' }],
    ['Sun 20:45 as Mon 00:15', { day: SUNDAY, hour: 20, minute: 45, clockLag: -210, line: 'C 15 0 * * 0' }],
  ])('%s', (_, { day, line, ...time }) => {
    expect(routineLine({ type: 'FIXED_TIME', dayOfWeek: [day], ...time }, 'utc')).toBe(line);
  });
});

// The date is followed by the second, minute, hour, day of the month, month and weekday.
describe('a routine that begins on a date', () => {
  const startDate = 1_700_000_000_600; // is rounded to whole seconds
  const lineOf = (change: Partial<RoutineTime>) =>
    routineLine({ type: 'START_TIME', startDate, hour: 1, minute: 5, dayOfWeek: [], ...change }, 'local');

  it('has no weekday if it runs once', () => {
    expect(lineOf({})).toBe('Cd 1700000001 0 5 1 * *');
  });

  it('lists the weekdays if it runs daily', () => {
    expect(lineOf({ dayOfWeek: [1, 2, 3, 4, 5, 6, 7] })).toBe('Cd 1700000001 0 5 1 * * 0,1,2,3,4,5,6');
  });

  it('can run every third day', () => {
    expect(lineOf({ dayValueWithInterval: '*/3' })).toBe('Cd 1700000001 0 5 1 */3 * *');
  });

  it('can run every third day if it is a Monday', () => {
    expect(lineOf({ dayValueWithInterval: '*/3', dayOfWeek: [MONDAY] })).toBe('Cd 1700000001 0 5 1 */3 * 0');
  });

  it('has the time and the weekday that the device’s clock shows, two hours behind', () => {
    expect(lineOf({ dayOfWeek: [MONDAY], clockLag: 120 })).toBe('Cd 1700000001 0 5 23 * * 6');
  });
});

import { expect, it } from 'vitest';
import { convertMinuteToHours, getDaysRemaining } from './time';

const DAY = 86_400_000;

it.each([
  ['no date', undefined, 0],
  ['a date in the past', Date.now() - 3 * DAY, 0],
  ['a date text', new Date(Date.now() + 90 * DAY).toISOString(), 90],
  ['an unreadable text', 'soon', 0],
])('counts the days until %s', (_case, date, days) => {
  expect(getDaysRemaining(date)).toBe(days);
});

it('splits minutes into hours and minutes', () => {
  expect(convertMinuteToHours(189)).toEqual({ hours: 3, minutes: 9 });
});

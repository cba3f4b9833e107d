import { describe, expect, it } from 'vitest';
import { getFirstAvailableNumber, getPercentageRemaining } from './numbers';

describe('a new record', () => {
  it('gets the first free number', () => {
    expect(getFirstAvailableNumber(1, 99, [4, 1, 2])).toBe(3);
  });

  it('can get the last number', () => {
    expect(getFirstAvailableNumber(201, 202, [201])).toBe(202);
  });

  it('gets no number if all are taken', () => {
    expect(() => getFirstAvailableNumber(1, 2, [1, 2])).toThrow('Maximum number range exceeded');
  });
});

it.each([
  { days: 90, percent: 50 },
  { days: 400, percent: 100 },
  { days: -5, percent: 0 },
])('with $days of its 180 days left, an air filter is at $percent %', ({ days, percent }) => {
  expect(getPercentageRemaining(days)).toBe(percent);
});

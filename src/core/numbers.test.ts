import { expect, it } from 'vitest';
import { getFirstAvailableNumber, getPercentageRemaining } from './numbers';

it('a new record gets the first free number', () => {
  expect(getFirstAvailableNumber(1, 99, [4, 1, 2])).toBe(3);
  expect(getFirstAvailableNumber(201, 202, [201])).toBe(202);
});

it('a new record can’t get a number if all are taken', () => {
  expect(() => getFirstAvailableNumber(1, 2, [1, 2])).toThrow('Maximum number range exceeded');
});

it.each([
  [90, 50],
  [400, 100],
  [-5, 0],
])('an air filter with %i days left has %i %%', (days, percent) => {
  expect(getPercentageRemaining(days)).toBe(percent);
});

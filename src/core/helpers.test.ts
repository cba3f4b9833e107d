import { describe, expect, it } from 'vitest';
import { getDuplicatedNameListLength } from './duplicateNames';
import { isIgnoreRequire } from './ignoredErrors';
import { flatten, getUniqueObjectsFromArrayByProperty } from './lists';
import { getFirstAvailableNumber, getPercentageRemaining } from './numbers';
import { convertMinuteToHours, getDaysRemaining } from './time';

const DAY = 86_400_000;

describe('lists', () => {
  it('flattens any depth in order', () => {
    expect(flatten<number>([1, [2, [3, [[4]]]], 5])).toEqual([1, 2, 3, 4, 5]);
  });

  it('keeps the first of equal elements', () => {
    const list = [{ id: 1, name: 'a' }, { id: 2, name: 'b' }, { id: 1, name: 'c' }]; // biome-ignore format: a row
    expect(getUniqueObjectsFromArrayByProperty(list, 'id').map(({ name }) => name)).toEqual(['a', 'b']);
  });
});

describe('numbers for new records', () => {
  it('fills the first gap', () => {
    expect(getFirstAvailableNumber(1, 99, [4, 1, 2])).toBe(3);
    expect(getFirstAvailableNumber(201, 202, [201])).toBe(202);
  });

  it('fails when all are taken', () => {
    expect(() => getFirstAvailableNumber(1, 2, [1, 2])).toThrow('Maximum number range exceeded');
  });
});

it.each([
  ['Kitchen', 2],
  ['Kitchen 2', 0],
  ['kitchen', 0],
])('counts the names like "%s": %i', (name, count) => {
  expect(getDuplicatedNameListLength([{ name: 'Kitchen' }, { name: 'Kitchen 2' }], { name })).toBe(count);
});

describe('what is left', () => {
  it.each([
    [undefined, 0],
    [Date.now() - 3 * DAY, 0],
    [new Date(Date.now() + 90 * DAY).toISOString(), 90],
    ['no date', 0],
  ])('of the days until %s: %i', (date, days) => {
    expect(getDaysRemaining(date)).toBe(days);
  });

  it.each([
    [90, 50],
    [400, 100],
    [-5, 0],
  ])('of a filter with %i days: %i %%', (days, percent) => {
    expect(getPercentageRemaining(days)).toBe(percent);
  });

  it('of a charge, in hours and minutes', () => {
    expect(convertMinuteToHours(189)).toEqual({ hours: 3, minutes: 9 });
  });
});

it.each([
  ['Error: CANNOT DETECT SSID', true],
  ['Device not connected or connecting', true],
  ['n is not a function', true],
  ['N is not a function', false],
])('keeps "%s" out of the crash reports: %s', (message, ignored) => {
  expect(isIgnoreRequire(new Error(message))).toBe(ignored);
});

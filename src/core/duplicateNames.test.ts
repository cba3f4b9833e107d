import { expect, it } from 'vitest';
import { getDuplicatedNameListLength } from './duplicateNames';

it.each([
  ['Kitchen', 2],
  ['Kitchen 2', 0],
  ['kitchen', 0],
])('counts the names like "%s": %i', (name, count) => {
  expect(getDuplicatedNameListLength([{ name: 'Kitchen' }, { name: 'Kitchen 2' }], { name })).toBe(count);
});

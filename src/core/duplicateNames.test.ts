import { expect, it } from 'vitest';
import { numberDuplicate } from './duplicateNames';

it.each([
  ['Kitchen', ['Kitchen', 'Kitchen 2'], 'Kitchen 3'],
  ['Kitchen', ['Kitchen 2'], 'Kitchen 3'],
  ['Kitchen', ['Kitchen', 'Kitchen 3'], 'Kitchen 4'],
  ['Kitchen 2', ['Kitchen', 'Kitchen 2'], 'Kitchen 2'],
  ['kitchen', ['Kitchen'], 'kitchen'],
])('a new "%s" next to %j is called "%s"', (name, others, called) => {
  const list = others.map((other) => ({ name: other }));
  expect(numberDuplicate(list, name)).toBe(called);
});

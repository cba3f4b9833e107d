import { describe, expect, it } from 'vitest';
import { numberDuplicate } from './duplicateNames';

describe('the name of a new room', () => {
  it.each([
    ['gets the next number', { name: 'Kitchen', others: ['Kitchen', 'Kitchen 2'], result: 'Kitchen 3' }],
    [
      'gets a number if only a numbered one exists',
      { name: 'Kitchen', others: ['Kitchen 2'], result: 'Kitchen 3' },
    ],
    // There are two kitchens already, so the numbers start at 3, which is taken.
    [
      'never gets a number in use',
      { name: 'Kitchen', others: ['Kitchen', 'Kitchen 3'], result: 'Kitchen 4' },
    ],
    [
      'keeps the number that the user has typed',
      { name: 'Kitchen 2', others: ['Kitchen 2'], result: 'Kitchen 2' },
    ],
    [
      'may differ from another only in its capitals',
      { name: 'kitchen', others: ['Kitchen'], result: 'kitchen' },
    ],
  ])('%s', (_, { name, others, result }) => {
    const rooms = others.map((other) => ({ name: other }));
    expect(numberDuplicate(rooms, name)).toBe(result);
  });
});

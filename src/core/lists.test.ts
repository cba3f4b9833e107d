import { expect, it } from 'vitest';
import { flatten, getUniqueObjectsFromArrayByProperty } from './lists';

it('flattens any depth in order', () => {
  expect(flatten<number>([1, [2, [3, [[4]]]], 5])).toEqual([1, 2, 3, 4, 5]);
});

it('keeps the first of several objects with the same id', () => {
  const kitchen = { id: 1, name: 'Kitchen' };
  const hall = { id: 2, name: 'Hall' };
  const otherKitchen = { id: 1, name: 'Other kitchen' };
  expect(getUniqueObjectsFromArrayByProperty([kitchen, hall, otherKitchen], 'id')).toEqual([kitchen, hall]);
});

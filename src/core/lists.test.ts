import { expect, it } from 'vitest';
import { flatten, getUniqueObjectsFromArrayByProperty } from './lists';

it('a nested list is flattened in order, however deep it is', () => {
  expect(flatten<number>([1, [2, [3, [[4]]]], 5])).toEqual([1, 2, 3, 4, 5]);
});

it('of several rooms with the same id, only the first one is kept', () => {
  const kitchen = { id: 1, name: 'Kitchen' };
  const hall = { id: 2, name: 'Hall' };
  const kitchenAgain = { id: 1, name: 'Kitchen again' };

  const unique = getUniqueObjectsFromArrayByProperty([kitchen, hall, kitchenAgain], 'id');

  expect(unique).toEqual([kitchen, hall]);
});

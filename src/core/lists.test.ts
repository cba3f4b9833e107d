import { expect, it } from 'vitest';
import { flatten, getUniqueObjectsFromArrayByProperty } from './lists';

it('flattens any depth in order', () => {
  expect(flatten<number>([1, [2, [3, [[4]]]], 5])).toEqual([1, 2, 3, 4, 5]);
});

it('keeps the first of equal elements', () => {
  const list = ['1a', '2b', '1c'].map((text) => ({ id: text[0], text }));
  expect(getUniqueObjectsFromArrayByProperty(list, 'id').map(({ text }) => text)).toEqual(['1a', '2b']);
});

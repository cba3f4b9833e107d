import { expect, test } from 'vitest';
import { headlineSize } from './headlineSize';

test('a headline gets smaller only if a word is too long for its line', () => {
  expect(headlineSize('Ein ganz gewöhnlicher Tag', 320, 36)).toBe(36);
  expect(headlineSize('', 320, 36)).toBe(36);
  const size = headlineSize('Wohnzimmerstehlampe', 320, 36);
  expect(size).toBeLessThan(32);
  expect(size).toBeGreaterThan(24);
});

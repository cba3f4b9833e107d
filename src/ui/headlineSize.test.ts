import { expect, test } from 'vitest';
import { headlineSize } from './headlineSize';

test('only a word that is too long for its line makes a headline smaller', () => {
  expect(headlineSize('Ein ganz gewöhnlicher Tag', 320, 36)).toBe(36);
  expect(headlineSize('', 320, 36)).toBe(36);
  const size = headlineSize('Wohnzimmerstehlampe', 320, 36);
  expect(size).toBeLessThan(32);
  expect(size).toBeGreaterThan(24);
});

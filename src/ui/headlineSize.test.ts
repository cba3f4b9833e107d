import { expect, test } from 'vitest';
import { headlineSize } from './headlineSize';

const LINE_WIDTH = 320;
const USUAL_SIZE = 36;

test.each([
  ['has only short words, even if they need two lines', 'Ein ganz gewöhnlicher Tag'],
  ['is empty', ''],
])('a headline has its usual size if it %s', (_, headline) => {
  expect(headlineSize(headline, LINE_WIDTH, USUAL_SIZE)).toBe(USUAL_SIZE);
});

test('a headline gets smaller if one of its words is wider than the line', () => {
  const size = headlineSize('Wohnzimmerstehlampe', LINE_WIDTH, USUAL_SIZE);

  // The 19 letters fit at about 28 points. This depends on how their widths are estimated.
  expect(size).toBeLessThan(32);
  expect(size).toBeGreaterThan(24);
});

import { expect, it } from 'vitest';
import { getProgressTime } from './getProgressTime';

it('a change is shown as in progress for some time per device, but for two seconds at most', () => {
  const msForEach = 1000;
  expect(getProgressTime(0, msForEach)).toBe(0);
  expect(getProgressTime(1, msForEach)).toBe(1000);
  expect(getProgressTime(60, msForEach)).toBe(2000);
});

import { afterEach, expect, test, vi } from 'vitest';
import { announce } from './announce';

afterEach(() => vi.useRealTimers());

test('announces texts that arrive at the same time, and removes them later', () => {
  vi.useFakeTimers();
  announce('Lamp updated');
  announce('Changes saved');
  const region = document.querySelector('[aria-live]')!;
  expect(region.textContent, 'the screen reader has to notice the empty region first').toBe('');
  vi.advanceTimersByTime(200);
  expect([...region.children].map(({ textContent }) => textContent)).toEqual([
    'Lamp updated',
    'Changes saved',
  ]);
  vi.advanceTimersByTime(10_000);
  expect(region.childElementCount).toBe(0);
});

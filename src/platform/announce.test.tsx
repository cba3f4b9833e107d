import { afterEach, expect, test, vi } from 'vitest';
import { announce } from './announce';

afterEach(() => vi.useRealTimers());

test('says what ends at the same time, and leaves nothing behind for later readers', () => {
  vi.useFakeTimers();
  announce('Lamp updated');
  announce('Changes saved');
  const region = document.querySelector('[aria-live]')!;
  expect(region.textContent, 'it must listen first').toBe('');
  vi.advanceTimersByTime(200);
  expect([...region.children].map(({ textContent }) => textContent)).toEqual([
    'Lamp updated',
    'Changes saved',
  ]);
  vi.advanceTimersByTime(10_000);
  expect(region.childElementCount).toBe(0);
});

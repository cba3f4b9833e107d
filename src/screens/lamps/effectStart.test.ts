import { expect, onTestFinished, test, vi } from 'vitest';
import { createDebounce } from './effectStart';

test('runs only the last of several taps, and none if the phone has slept since', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const debounce = createDebounce();
  const [first, second, slept] = [vi.fn(), vi.fn(), vi.fn()];
  debounce(first);
  debounce(second);
  vi.advanceTimersByTime(1000);
  expect([first, second].map((run) => run.mock.calls.length)).toEqual([0, 1]);
  debounce(slept);
  vi.setSystemTime(Date.now() + 3_600_000);
  vi.advanceTimersByTime(1000);
  expect(slept).not.toHaveBeenCalled();
});

import { expect, onTestFinished, test, vi } from 'vitest';
import { createSoon } from './effectStart';

test('of several taps the last one counts, and none on a phone that has slept since', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const soon = createSoon();
  const [first, second, slept] = [vi.fn(), vi.fn(), vi.fn()];
  soon(first);
  soon(second);
  vi.advanceTimersByTime(1000);
  expect([first, second].map((run) => run.mock.calls.length)).toEqual([0, 1]);
  soon(slept);
  vi.setSystemTime(Date.now() + 3_600_000);
  vi.advanceTimersByTime(1000);
  expect(slept).not.toHaveBeenCalled();
});

import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { throttle } from './throttle';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('runs the first and the last of many calls, and nothing after it was cancelled', () => {
  const values: number[] = [];
  const report = throttle((value: number) => values.push(value), 200);
  for (const value of [1, 2, 3]) report(value);
  expect(values).toEqual([1]);
  vi.advanceTimersByTime(200);
  expect(values).toEqual([1, 3]);
  report(4);
  report.cancel();
  vi.advanceTimersByTime(1000);
  expect(values).toEqual([1, 3]);
  report(5);
  expect(values).toEqual([1, 3, 5]);
});

test('does not depend on timers, which are late in a hidden page', () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const values: number[] = [];
  const report = throttle((value: number) => values.push(value), 20);
  for (const value of [1, 2, 3]) {
    report(value);
    vi.advanceTimersByTime(83);
  }
  expect(values).toEqual([1, 2, 3]);
});

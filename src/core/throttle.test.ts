import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { throttle } from './throttle';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('passes on the first and the newest of many calls, and nothing once it is cancelled', () => {
  const heard: number[] = [];
  const tell = throttle((value: number) => heard.push(value), 200);
  for (const value of [1, 2, 3]) tell(value);
  expect(heard).toEqual([1]);
  vi.advanceTimersByTime(200);
  expect(heard).toEqual([1, 3]);
  tell(4);
  tell.cancel();
  vi.advanceTimersByTime(1000);
  expect(heard).toEqual([1, 3]);
  tell(5);
  expect(heard).toEqual([1, 3, 5]);
});

test('waits for no timer that is late, as in a hidden page', () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const heard: number[] = [];
  const tell = throttle((value: number) => heard.push(value), 20);
  for (const value of [1, 2, 3]) {
    tell(value);
    vi.advanceTimersByTime(83);
  }
  expect(heard).toEqual([1, 2, 3]);
});

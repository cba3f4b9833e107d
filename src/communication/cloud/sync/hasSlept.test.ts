import { runSaga } from 'redux-saga';
import { afterEach, expect, it, vi } from 'vitest';
import { hasSlept, isAwakeSince, watchSleep } from './hasSlept';

afterEach(() => void vi.useRealTimers());

it.each([
  ['its clock was set back', -3_600_000],
  ['it was asleep', 3_600_000],
])('a phone counts as awake again a moment after %s', async (_, milliseconds) => {
  vi.useFakeTimers();
  const tell = vi.fn();
  const watching = runSaga({}, watchSleep, tell);
  await vi.advanceTimersByTimeAsync(10_000);
  const before = Date.now();
  expect([hasSlept(), isAwakeSince(before), tell.mock.calls.length]).toEqual([false, true, 0]);

  vi.setSystemTime(before + milliseconds);
  expect(hasSlept()).toBe(true);
  await vi.advanceTimersByTimeAsync(2_000);
  expect([hasSlept(), isAwakeSince(Date.now()), tell.mock.calls.length]).toEqual([false, true, 1]);
  watching.cancel();
});

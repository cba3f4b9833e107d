import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { throttle } from './throttle';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

describe('a throttled function', () => {
  it('runs the first call at once, and the last one after the interval', () => {
    const run = vi.fn();
    const throttled = throttle(run, 200);
    throttled('first');
    throttled('second');
    throttled('third');
    expect(run.mock.calls).toEqual([['first']]);

    vi.advanceTimersByTime(200);
    expect(run.mock.calls).toEqual([['first'], ['third']]);
  });

  it('waits for the interval after a late call, too', () => {
    const run = vi.fn();
    const throttled = throttle(run, 200);
    throttled('first');
    throttled('second');
    vi.advanceTimersByTime(200);
    throttled('third');
    expect(run.mock.calls).toEqual([['first'], ['second']]);
  });

  it('drops a pending call when it is cancelled, and accepts later ones', () => {
    const run = vi.fn();
    const throttled = throttle(run, 200);
    throttled('first');
    throttled('cancelled');
    throttled.cancel();
    vi.advanceTimersByTime(1000);
    expect(run.mock.calls).toEqual([['first']]);

    throttled('later');
    expect(run.mock.calls).toEqual([['first'], ['later']]);
  });

  it('does not depend on timers, which are late in a hidden page', () => {
    // The clock goes on, but no timer fires.
    vi.useFakeTimers({ toFake: ['performance'] });
    const run = vi.fn();
    const throttled = throttle(run, 20);
    throttled('first');
    vi.advanceTimersByTime(83);
    throttled('second');
    vi.advanceTimersByTime(83);
    throttled('third');
    expect(run.mock.calls).toEqual([['first'], ['second'], ['third']]);
  });
});

import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { throttle } from './throttle';

const run = vi.fn();
beforeEach(() => {
  vi.useFakeTimers();
  run.mockReset();
});
afterEach(() => void vi.useRealTimers());

describe('a function that is throttled to one call in 200 ms', () => {
  it('runs the first call at once, and the last one after the 200 ms', () => {
    const throttled = throttle(run, 200);
    throttled('first');
    throttled('second');
    throttled('third');
    expect(run.mock.calls).toEqual([['first']]);

    vi.advanceTimersByTime(200);
    expect(run.mock.calls).toEqual([['first'], ['third']]);
  });

  it('also delays a call that follows a delayed one', () => {
    const throttled = throttle(run, 200);
    throttled('first');
    throttled('delayed');
    vi.advanceTimersByTime(200);
    throttled('right after it');
    expect(run.mock.calls).toEqual([['first'], ['delayed']]);

    vi.advanceTimersByTime(200);
    expect(run.mock.calls).toEqual([['first'], ['delayed'], ['right after it']]);
  });

  it('drops a delayed call when it is cancelled, but accepts later ones', () => {
    const throttled = throttle(run, 200);
    throttled('first');
    throttled('cancelled');
    throttled.cancel();
    vi.advanceTimersByTime(1000);
    expect(run.mock.calls).toEqual([['first']]);

    throttled('later');
    expect(run.mock.calls).toEqual([['first'], ['later']]);
  });

  it('runs in time in a hidden page, where timers are late', () => {
    // Only the clock is simulated, so no timer fires while it advances.
    vi.useFakeTimers({ toFake: ['performance'] });
    const throttled = throttle(run, 200);
    throttled('first');
    vi.advanceTimersByTime(250);
    throttled('second');
    vi.advanceTimersByTime(250);
    throttled('third');
    expect(run.mock.calls).toEqual([['first'], ['second'], ['third']]);
  });
});

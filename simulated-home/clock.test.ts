import { expect, test, vi } from 'vitest';
import { HomeClock } from './clock.ts';

test.each([
  [false, 5],
  [true, 2],
])(
  'of a home that stands still (%s) only the minutes count that somebody has moved it on',
  (standsStill, counted) => {
    vi.useFakeTimers();
    const clock = new HomeClock({ standsStill });
    let minutes = 0;
    clock.everyMinute(() => minutes++);
    vi.advanceTimersByTime(3 * 60_000);
    clock.advance(2 * 60_000);
    clock.stop();
    vi.useRealTimers();
    expect(minutes).toBe(counted);
  },
);

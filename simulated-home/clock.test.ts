import { expect, test, vi } from 'vitest';
import { HomeClock } from './clock.ts';

test.each([
  ['runs', 5, false],
  ['stands still', 2, true],
])(
  'a home that %s counts %i minutes when three pass and it is moved on by two',
  (_, counted, standsStill) => {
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

import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createDebounce } from './effectStart';

describe('the start of an effect', () => {
  const MS_IN_AN_HOUR = 3_600_000;
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  it('runs only for the last of several taps', () => {
    const debounce = createDebounce();
    const [first, last] = [vi.fn(), vi.fn()];

    debounce(first);
    debounce(last);
    vi.advanceTimersByTime(1000);

    expect(first).not.toHaveBeenCalled();
    expect(last).toHaveBeenCalledOnce();
  });

  it('is dropped if the phone has slept since the tap', () => {
    const start = vi.fn();

    createDebounce()(start);
    vi.setSystemTime(Date.now() + MS_IN_AN_HOUR); // while a phone sleeps, its timers stand still
    vi.advanceTimersByTime(1000);

    expect(start).not.toHaveBeenCalled();
  });
});

import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { HomeClock } from './clock.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

describe('when three minutes have passed, and the clock is advanced by two', () => {
  it('every minute has been counted', () => {
    const clock = new HomeClock();
    const onMinute = vi.fn();
    clock.everyMinute(onMinute);

    vi.advanceTimersByTime(3 * MINUTE);
    clock.advance(2 * MINUTE);

    expect(onMinute).toHaveBeenCalledTimes(5);
    clock.stop();
  });

  it('only the last two minutes have been counted if the clock ticks only when it is advanced', () => {
    const clock = new HomeClock({ ticksOnlyWhenAdvanced: true });
    const onMinute = vi.fn();
    clock.everyMinute(onMinute);

    vi.advanceTimersByTime(3 * MINUTE);
    clock.advance(2 * MINUTE);

    expect(onMinute).toHaveBeenCalledTimes(2);
    clock.stop();
  });
});

it('alarms that were missed during sleep ring within a second, in order and with their own time', () => {
  const clock = new HomeClock();
  const start = clock.now();
  const hoursSinceStart: number[] = [];
  const ringEachHour = () => {
    hoursSinceStart.push((clock.now() - start) / HOUR);
    clock.after(HOUR, ringEachHour);
  };
  clock.after(HOUR, ringEachHour);

  vi.setSystemTime(start + 2.5 * HOUR); // timers stop while the machine sleeps
  vi.advanceTimersByTime(1000);

  expect(hoursSinceStart).toEqual([1, 2]);
  clock.stop();
});
